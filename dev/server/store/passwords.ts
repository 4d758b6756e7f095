import { randomBytes, scrypt as scryptWithCallback, timingSafeEqual } from "node:crypto";
import { promisify } from "node:util";

const scrypt = promisify<string, Buffer, number, Buffer>(scryptWithCallback);
const LENGTH = 32;

export interface PasswordHash {
  salt: Buffer;
  hash: Buffer;
}

export async function hashPassword(password: string): Promise<PasswordHash> {
  const salt = randomBytes(16);
  return { salt, hash: await scrypt(password, salt, LENGTH) };
}

/** As slow without a stored hash: the time must not tell whether the account exists. */
export async function passwordMatches(password: string, stored: PasswordHash | undefined): Promise<boolean> {
  const hash = await scrypt(password, stored?.salt ?? Buffer.alloc(16), LENGTH);
  return stored !== undefined && timingSafeEqual(hash, stored.hash);
}
