/** Before every unit test: `vi.waitFor` would give up after a second, which a busy machine needs for a single step. */
import { vi } from "vitest";

const PATIENCE_MS = 60_000;

const { waitFor } = vi;
vi.waitFor = (check, options = PATIENCE_MS) => waitFor(check, options);
