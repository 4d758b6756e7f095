import express, { type ErrorRequestHandler, type Request, type Response, type Router } from "express";
import type { HttpFailure, HttpPosts, ServerStatus } from "#shared/protocol/http";
import { BadPayload } from "../checks";
import { mapInfo } from "../content/map-info";
import { MAPS } from "../content/maps/maps";
import type { World } from "../store/world";
import { withoutEmpty } from "../without-empty";
import { ACCOUNT } from "./account";
import { CHARACTERS } from "./characters";
import { ClientErrors } from "./client-errors";
import { Limits, slowDown } from "./limits";
import type { Operation, Operations } from "./operations";
import { RECOVERY } from "./recovery";
import { Refusal } from "./refusal";
import { SIGNING_IN } from "./signing-in";

type JsonPath = Exclude<keyof HttpPosts, "/api/client-error">;
const POSTS: Operations<JsonPath> = { ...SIGNING_IN, ...RECOVERY, ...CHARACTERS, ...ACCOUNT };

const STATUS: ServerStatus = { maintenance: false, message: "" };

/** Everything below `/api/`. */
export function httpInterface(world: World): Router {
  const router = express.Router();
  router.use((request, response, next) => {
    // The app's shell shows the page from an address of its own.
    response.set({ "Access-Control-Allow-Origin": "*", "Access-Control-Allow-Headers": "Content-Type" });
    if (request.method === "OPTIONS") response.sendStatus(204);
    else next();
  });

  router.get("/status", (_, response) => {
    response.json(STATUS);
  });
  router.get("/map", (request, response) => {
    const { id } = request.query;
    if (typeof id !== "string" || !MAPS.has(id)) throw new Refusal(404, "Böyle bir harita yok.");
    response.json(withoutEmpty(mapInfo(id)));
  });
  router.post("/client-error", express.text({ type: "*/*", limit: "32kb" }), (request, response) => {
    slowDown(world.part(Limits).reports, request.ip ?? "");
    if (typeof request.body === "string") world.part(ClientErrors).add(request.body);
    response.sendStatus(204);
  });

  const json = express.json({ limit: "16kb" });
  for (const [path, operation] of Object.entries(POSTS) as [JsonPath, Operation<JsonPath>][])
    router.post(path.replace(/^\/api/, ""), json, (request, response) => answer(world, operation, request, response));

  router.use(() => {
    throw new Refusal(404, "Böyle bir istek yok.");
  });
  router.use(fail);
  return router;
}

async function answer(
  world: World,
  operation: Operation<JsonPath>,
  request: Request,
  response: Response,
): Promise<void> {
  const caller = { ip: request.ip ?? "", device: deviceLabel(request.get("user-agent") ?? "") };
  const result = await operation.answer(world, operation.check(request.body), caller);
  response.json(withoutEmpty(result ?? {}));
}

const fail: ErrorRequestHandler = (error, _request, response, _next) => {
  const { status, body } = failure(error);
  response.status(status).json(body);
};

function failure(error: unknown): { status: number; body: HttpFailure } {
  if (error instanceof Refusal) return { status: error.status, body: { message: error.message, ban: error.ban } };
  const unreadable = error instanceof BadPayload || (error instanceof Error && "status" in error);
  if (unreadable) return { status: 400, body: { message: "İstek anlaşılamadı. Sayfayı yenileyip yeniden dene." } };
  console.error(error);
  return { status: 500, body: { message: "Sunucuda bir şeyler ters gitti. Biraz sonra yeniden dene." } };
}

/** What a player recognises the device by: "Chrome · Windows". */
function deviceLabel(userAgent: string): string {
  const browser = /(Firefox|Edg|OPR|Chrome|Safari)/.exec(userAgent)?.[1] ?? "";
  const system = /(Windows|Android|iPhone|iPad|Mac OS|Linux)/.exec(userAgent)?.[1] ?? "";
  const name = { Edg: "Edge", OPR: "Opera" }[browser] ?? browser;
  return [name, system].filter(Boolean).join(" · ");
}
