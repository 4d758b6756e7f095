// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { openRecallDialog } from "./recall-dialog";

test("the rest of the clicks that asked forgets no remembered place", async () => {
  const chosen = vi.fn();
  void openRecallDialog(document.body, "Buzul", null).then(chosen);
  const click = (detail: number) =>
    document.querySelector(".btn-memory-save")?.dispatchEvent(new MouseEvent("click", { detail, bubbles: true }));
  click(3);
  await Promise.resolve();
  expect(chosen).not.toHaveBeenCalled();
  click(1);
  await vi.waitFor(() => expect(chosen).toHaveBeenCalledExactlyOnceWith("save"));
});
