/** Presses inside the element. Call the result to release. */
export function holdPress(root: Element): () => void {
  const button = document.createElement("button");
  button.className = "pressed";
  root.append(button);
  return () => button.remove();
}
