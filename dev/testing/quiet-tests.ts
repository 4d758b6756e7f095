/** Runs before every unit test: assigns each console message to its test, which prints it only if it fails. */
import ownConsole from "node:console";
import { Logger } from "@babylonjs/core/Misc/logger";

// happy-dom uses the console of the process, which prints at once.
for (const level of ["info", "warn", "error"] as const) ownConsole[level] = (...words) => console[level](...words);

// The engine warns that there is no GPU, once for each figure.
const { Warn } = Logger;
Logger.Warn = (message, limit) => {
  if (!String(message).includes("usable uniform vectors")) Warn(message, limit);
};
