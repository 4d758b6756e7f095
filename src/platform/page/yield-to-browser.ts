/**
 * Between the steps of a long build: lets the page draw and answer. Whoever waits gets a task of his own, one after the
 * other. Timers would wait 4 ms each, and a second on a hidden page.
 */
export function yieldToBrowser(): Promise<void> {
  return new Promise((done) => {
    channel ??= openChannel();
    waiting.push(done);
    channel.postMessage(null);
  });
}

const waiting: (() => void)[] = [];
let channel: MessagePort | undefined;

function openChannel(): MessagePort {
  const { port1, port2 } = new MessageChannel();
  port1.onmessage = () => waiting.shift()!();
  return port2;
}
