/** Before every unit test: what is said in it belongs to it, and is read only if it fails. */
import ownConsole from "node:console";
import { Logger } from "@babylonjs/core/Misc/logger";

// The page's stand-in has taken the process's own console, which prints at once.
for (const level of ["info", "warn", "error"] as const) ownConsole[level] = (...words) => console[level](...words);

// The engine warns of a device that does not exist, once for each figure.
const { Warn } = Logger;
Logger.Warn = (message, limit) => {
  if (!String(message).includes("usable uniform vectors")) Warn(message, limit);
};
