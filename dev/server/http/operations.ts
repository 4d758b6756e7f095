import { SESSION_EXPIRED_TEXT } from "#shared/protocol/connection";
import type { HttpPosts } from "#shared/protocol/http";
import type { Check } from "../checks";
import type { Session } from "../store/sessions";
import type { World } from "../store/world";
import { Refusal } from "./refusal";

type Path = keyof HttpPosts;

/** Who asks: the address for limits, the label for the list of devices. */
export interface Caller {
  ip: string;
  device: string;
}

export interface Operation<P extends Path> {
  check: Check<HttpPosts[P]["body"]>;
  answer(
    world: World,
    body: HttpPosts[P]["body"],
    caller: Caller,
  ): HttpPosts[P]["answer"] | Promise<HttpPosts[P]["answer"]>;
}

/** A file answers some of the paths; together they must answer all. */
export type Operations<P extends Path> = { [K in P]: Operation<K> };

export function sessionOf(world: World, token: string): Session {
  const session = world.sessions.find(token);
  if (!session) throw new Refusal(401, SESSION_EXPIRED_TEXT);
  return session;
}
