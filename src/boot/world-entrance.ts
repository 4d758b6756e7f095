/** Imports the scripts of the world. A separate module, so that they load while the player signs in. */

import { Client, type Room } from "@colyseus/sdk";
import { IN_NATIVE_SHELL } from "#platform/native-bridge";
import { localStoreOrNull } from "#platform/page/page";
import { SERVER_BASE } from "#platform/server/server-address";
import { enterWorld as enter } from "#session/enter-world";
import { areGraphicsLost, dropLand, prepareLand } from "#session/land-build";
import { readShadersOnce } from "#world/scene/active-shader-code";
import { installUrlPreprocessor } from "#world/scene/engine-urls";
import { loadTexturesInWorker } from "#world/scene/texture-decoding";
import type { RoomClient, WorldEntrance } from "./login/join-world";

export const prepareMap: WorldEntrance["prepareMap"] = (mapId, isAwaited) => {
  if (mapId === null || areGraphicsLost()) return dropLand();
  const build = prepareLand(mapId);
  if (isAwaited) build.prioritise();
};

installUrlPreprocessor();
loadTexturesInWorker();
readShadersOnce();

// If `localStorage` is blocked, the room client tries IndexedDB, which is blocked as well, and its unhandled error
// would be reported.
if (!localStoreOrNull()) Object.defineProperty(globalThis, "indexedDB", { value: undefined });
export const client: RoomClient = new (class extends Client {
  private lastRoom?: Room;

  protected override createRoom<T>(name: string): Room<unknown, T> {
    const room = super.createRoom<T>(name);
    this.lastRoom = room;
    return room;
  }

  hangUp(): void {
    this.lastRoom?.connection?.close();
  }
})(SERVER_BASE);

export const enterWorld: WorldEntrance["enterWorld"] = (room, mapId, token, teleported, channel) =>
  enter(room, mapId, token, teleported, channel, IN_NATIVE_SHELL ? installDownloads : undefined);

const installDownloads: Parameters<typeof enter>[5] = async (host) =>
  (await import("./downloads/download-ui")).installDownloads(host);
