/** The second half of a double click never counts: by then something else may lie under the pointer. */
export function onPress(el: HTMLElement, act: () => void): void {
  el.onclick = ({ detail }) => {
    if (detail !== 2) act();
  };
}
