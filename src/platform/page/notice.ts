export type NoticeKind = "info" | "ok" | "error";

/** Type of the `notice` option that many parts get: `notice` of `GameHud`. */
export type Notice = (text: string, kind?: NoticeKind) => void;
