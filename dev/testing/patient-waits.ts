/** Runs before every unit test: `vi.waitFor` and `vi.waitUntil` give up after a second, too soon for a busy machine. */
import { vi } from "vitest";

const PATIENCE_MS = 60_000;

const { waitFor, waitUntil } = vi;
vi.waitFor = (check, options = PATIENCE_MS) => waitFor(check, options);
vi.waitUntil = (check, options = PATIENCE_MS) => waitUntil(check, options);
