/** The rows that option pages are made of. */
import { appendEl } from "#platform/page/elements";

export function appendOptionRow(page: HTMLElement, label: string, title = ""): HTMLElement {
  const row = appendEl("div", "opt-row", page);
  row.title = title;
  appendEl("span", "opt-label", row, label);
  return row;
}

/** Buttons of which one is chosen; returns the function that marks it. */
export function appendChoices<T extends string>(
  row: HTMLElement,
  labels: Readonly<Record<T, string>>,
  choose: (value: T) => void,
): (value: T) => void {
  const group = appendEl("div", "opt-choices", row);
  const buttons = (Object.keys(labels) as T[]).map((value) => {
    const button = appendEl("button", null, group, labels[value]);
    button.dataset.value = value;
    button.onclick = () => choose(value);
    return button;
  });
  return (value) => {
    for (const button of buttons) button.classList.toggle("active", button.dataset.value === value);
  };
}

export function appendCheck(
  page: HTMLElement,
  label: string,
  title: string,
  onChange: (on: boolean) => void,
): HTMLInputElement {
  const row = appendEl("label", "opt-row", page);
  row.title = title;
  appendEl("span", "opt-label", row, label);
  const box = appendEl("input", null, row);
  box.type = "checkbox";
  box.onchange = () => onChange(box.checked);
  return box;
}

export interface Slider {
  input: HTMLInputElement;
  /** Leaves a slider alone that is being dragged. */
  show(value: number, text: string): void;
}

export function appendSlider(
  page: HTMLElement,
  label: string,
  title: string,
  { min, max, step }: { min: number; max: number; step: number },
  onInput: (value: number) => void,
): Slider {
  const row = appendOptionRow(page, label, title);
  const input = appendEl("input", null, row);
  Object.assign(input, { type: "range", min: String(min), max: String(max), step: String(step) });
  input.setAttribute("aria-label", label);
  input.oninput = () => onInput(Number(input.value));
  const number = appendEl("b", null, row);
  return {
    input,
    show(value, text) {
      if (Number(input.value) !== value) input.value = String(value);
      number.textContent = text;
    },
  };
}
