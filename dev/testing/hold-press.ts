/** Presses somewhere in the element until the result is called: the pages of tests know no `:active`. */
export function holdPress(root: Element): () => void {
  const { querySelector } = root;
  const find = (selector: string) => (selector === ":active" ? root : querySelector.call(root, selector));
  Object.assign(root, { querySelector: find });
  return () => Reflect.deleteProperty(root, "querySelector");
}
