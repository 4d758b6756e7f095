import { waitText } from "#shared/time-texts";
import { Attempts } from "../store/attempts";
import { Refusal } from "./refusal";

/** Tries that a person needs for real are free; whoever goes on waits longer each time. */
export class Limits {
  /** Passwords, by account. */
  readonly passwords = new Attempts(5);
  /** Passwords by address, so that nobody tries one password on all accounts. */
  readonly passwordsFrom = new Attempts(60);
  readonly registrations = new Attempts(60);
  readonly recoveries = new Attempts(5);
  readonly reports = new Attempts(40);
}

export function slowDown(attempts: Attempts, key: string): void {
  const waitMs = attempts.begin(key.toLowerCase());
  if (waitMs > 0) throw new Refusal(429, `Çok fazla deneme yapıldı. ${waitText(waitMs)} sonra yeniden dene.`);
}
