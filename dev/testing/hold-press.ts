/** Presses somewhere in the element until the result is called. */
export function holdPress(root: Element): () => void {
  const button = document.createElement("button");
  button.className = "pressed";
  root.append(button);
  return () => button.remove();
}
