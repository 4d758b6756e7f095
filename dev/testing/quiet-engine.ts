/** Before every unit test: the engine greets each, and warns of a device that does not exist. What else it says stays. */
import { Logger } from "@babylonjs/core/Misc/logger";

Logger.LogLevels = Logger.WarningLogLevel | Logger.ErrorLogLevel;

const { Warn } = Logger;
Logger.Warn = (message, limit) => {
  if (!String(message).includes("usable uniform vectors")) Warn(message, limit);
};
