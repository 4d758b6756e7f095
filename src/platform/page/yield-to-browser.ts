/**
 * Lets the browser draw and handle input between the steps of a long build. Each call resolves in a task of its own. It
 * uses messages, because timers would wait at least 4 ms, and a whole second on a hidden page.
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
