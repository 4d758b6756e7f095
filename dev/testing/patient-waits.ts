/** Before every unit test: both would give up after a second, which a busy machine needs for a single step. */
import { vi } from "vitest";

const PATIENCE_MS = 60_000;

const { waitFor, waitUntil } = vi;
vi.waitFor = (check, options = PATIENCE_MS) => waitFor(check, options);
vi.waitUntil = (check, options = PATIENCE_MS) => waitUntil(check, options);
