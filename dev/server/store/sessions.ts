import type { Account } from "./accounts";
import type { Character } from "./character";
import { TokenBook } from "./token-book";

/** A device that stays signed in. */
export interface Device {
  id: number;
  account: Account;
  label: string;
  lastUsedAt: number;
}

/** A signed-in browser tab or app. */
export interface Session {
  account: Account;
  /** Null when the player did not want to be remembered. */
  device: Device | null;
  /** The character that the player has chosen in this session. */
  character?: Character;
  /** Its connection to the world broke and never came back. */
  isLost?: boolean;
}

/** The character that enters the world next: the one chosen in this tab, at first the one that was played last. */
export function characterOf(session: Session): Character | undefined {
  session.character ??= session.account.current ?? undefined;
  return session.character;
}

const DAY_MS = 86_400_000;

export class Sessions {
  private readonly tokens = new TokenBook<Session>(DAY_MS);
  private readonly deviceTokens = new TokenBook<Device>(90 * DAY_MS);
  private readonly devices = new Set<Device>();
  private nextDeviceId = 1;

  open(session: Session): string {
    return this.tokens.issue(session);
  }

  find(token: string): Session | undefined {
    return this.tokens.find(token);
  }

  close(token: string): void {
    this.tokens.revoke(token);
  }

  remember(account: Account, label: string): { device: Device; deviceToken: string } {
    const device = { id: this.nextDeviceId++, account, label, lastUsedAt: Date.now() };
    this.devices.add(device);
    return { device, deviceToken: this.deviceTokens.issue(device) };
  }

  deviceOf(deviceToken: string): Device | undefined {
    const device = this.deviceTokens.find(deviceToken);
    return device && this.devices.has(device) ? device : undefined;
  }

  /** A new token for the device. The old one lives on for a day, in case the answer gets lost. */
  renew(device: Device, oldToken?: string): string {
    if (oldToken) this.deviceTokens.retire(oldToken, DAY_MS);
    else this.deviceTokens.revokeWhere((known) => known === device);
    device.lastUsedAt = Date.now();
    return this.deviceTokens.issue(device);
  }

  devicesOf(account: Account): Device[] {
    return [...this.devices].filter((device) => device.account === account).sort((a, b) => b.lastUsedAt - a.lastUsedAt);
  }

  /** Ends every session that the device opened, too. */
  forget(device: Device): void {
    this.devices.delete(device);
    this.deviceTokens.revokeWhere((known) => known === device);
    this.tokens.revokeWhere((session) => session.device === device);
  }

  /** Signs the account out everywhere but in one session. */
  endAll(account: Account, except?: Session): void {
    for (const device of this.devicesOf(account)) if (device !== except?.device) this.forget(device);
    this.tokens.revokeWhere((session) => session.account === account && session !== except);
  }

  dropExpired(): void {
    this.tokens.dropExpired();
    this.deviceTokens.dropExpired();
  }
}
