/**
 * Tabs of one browser tell each other which character has joined. The server also tells a tab that it was replaced, but
 * a tab whose line was down doesn't hear it: it would reconnect and throw out the tab that plays now.
 */
export class OtherTabs {
  private name = "";
  private replaced = false;

  /** Another tab has joined with the same character since. */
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
      // Browsers that block the page's storage block `BroadcastChannel`, too.
    }
  }
}
