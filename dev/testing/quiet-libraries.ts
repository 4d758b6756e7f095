/** Before every unit test: what is said to each of them, and warns of nothing, stays unsaid. */
import { Logger } from "@babylonjs/core/Misc/logger";

// The engine greets, and warns of a device that does not exist.
Logger.LogLevels = Logger.WarningLogLevel | Logger.ErrorLogLevel;
const { Warn } = Logger;
Logger.Warn = (message, limit) => {
  if (!String(message).includes("usable uniform vectors")) Warn(message, limit);
};

// The room client tells of each attempt to come back.
const { info } = console;
console.info = (...words) => {
  if (!String(words[0]).startsWith("[Colyseus reconnection]")) info(...words);
};
