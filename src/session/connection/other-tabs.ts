/**
 * Tabs of one browser tell each other which character they bring into the world. The server tells a tab that it was
 * replaced, but not one that was away for too long: that one would come back and throw out the tab that plays by now.
 */
export class OtherTabs {
  private name = "";
  private replaced = false;

  /** Another tab has brought the same character into the world since. */
  get havePlayer(): boolean {
    return this.replaced;
  }

  /** Only the first call counts. */
  announce(name: string): void {
    if (this.name) return;
    this.name = name;
    try {
      const tabs = new BroadcastChannel("zevra.entered");
      tabs.onmessage = ({ data }) => {
        this.replaced ||= data === name;
      };
      tabs.postMessage(name);
    } catch {
      // Refused together with the page's storage.
    }
  }
}
