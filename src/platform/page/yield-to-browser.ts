/** Between the steps of a long build: lets the page draw and answer. Nobody looks at a hidden one, whose timers wait long. */
export function yieldToBrowser(): Promise<void> {
  return new Promise((done) => {
    if (document.hidden) done();
    else setTimeout(done, 0);
  });
}
