export type NoticeKind = "info" | "ok" | "error";

/** The `notice` option of every part: that of `GameHud`. */
export type Notice = (text: string, kind?: NoticeKind) => void;
