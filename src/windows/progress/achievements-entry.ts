import type { WindowEntry } from "#windows/window-entry";
import type { ProgressController } from "./progress-controller";

export const ACHIEVEMENTS: WindowEntry<{ progress: ProgressController }> = {
  name: "Başarımlar",
  key: "KeyB",
  help: "Başarımlar ve günlük görevler",
  icon: "M12 21.3a5.7 5.7 0 1 0 0-11.4 5.7 5.7 0 0 0 0 11.4zM8.2 11.3L4.8 2.8h4.4L12 9.6l2.8-6.8h4.4l-3.4 8.5M12 13.3v4.6M9.7 15.6h4.6",
  toggle: ({ progress }) => progress.toggle(),
  close: ({ progress }) => progress.escape(),
};
