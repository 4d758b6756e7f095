/** Shows what has been made: contact sheets of folders, single pictures, and models on the stage with their clips. */

import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import { Stage, type View } from "./stage";

const byId = <T extends HTMLElement>(id: string): T => document.getElementById(id) as T;
const [search, folders, title, tools, sheet, picture] = [
  byId<HTMLInputElement>("search"),
  byId("folders"),
  byId("title"),
  byId("tools"),
  byId("sheet"),
  byId<HTMLImageElement>("picture"),
];
const canvas = byId<HTMLCanvasElement>("stage");

const files = ((await (await fetch("/files.json")).json()) as string[]).filter((file) =>
  /\.(glb|gltf|webp|png|jpg)$/.test(file),
);
const isModel = (file: string): boolean => /\.gl(b|tf)$/.test(file);
const folderOf = (file: string): string => file.slice(0, file.lastIndexOf("/"));
const nameOf = (file: string): string => file.slice(file.lastIndexOf("/") + 1);

/** The file from which a body borrows its clips. */
function clipFileOf(file: string): string {
  const [, who] = /meshy-(warrior|assassin|mage)\//.exec(file) ?? [];
  if (who) return `assets/meshy-${who}/${who}_anims.glb`;
  return file.includes("mixamo-monsters/") ? "assets/mixamo-monsters/monster_anims.glb" : file;
}

/** Player bodies close their hands in the game, each in its own way. */
function bodyKeyOf(file: string): string {
  const [, who = "", step] = /\/(warrior|assassin|mage)_lvl(\d+)/.exec(file) ?? [];
  return `${{ warrior: "mw", assassin: "ma", mage: "mg" }[who]}Lvl${step}`;
}

function link(text: string, hash: string, parent: HTMLElement): HTMLAnchorElement {
  const anchor = document.createElement("a");
  anchor.href = `#${hash}`;
  anchor.textContent = text;
  parent.append(anchor);
  return anchor;
}

function listFolders(): void {
  const found = files.filter((file) => file.toLowerCase().includes(search.value.toLowerCase()));
  folders.replaceChildren();
  for (const folder of new Set(found.map(folderOf)))
    link(`${folder} (${found.filter((file) => folderOf(file) === folder).length})`, folder, folders);
}

function showSheet(folder: string): void {
  sheet.replaceChildren();
  for (const file of files) {
    if (folderOf(file) !== folder || !file.toLowerCase().includes(search.value.toLowerCase())) continue;
    const card = link(nameOf(file), file, sheet);
    const image = document.createElement("img");
    image.loading = "lazy";
    image.src = isModel(file) ? `/thumbnails/${file}` : `/files/${file}`;
    card.prepend(image);
  }
}

let stage: Stage | undefined;
let actor: TransformNode | undefined;
let clip: { file: string; name: string; seconds: number } | undefined;

async function openStage(): Promise<Stage> {
  if (stage) return stage;
  stage = new Stage(canvas);
  await stage.open();
  const { scene, camera, cast } = stage;
  camera.attachControl(canvas, true);
  camera.wheelDeltaPercentage = 0.02;
  let since = performance.now();
  scene.getEngine().runRenderLoop(() => {
    if (actor && clip) {
      const at = (((performance.now() - since) / 1000) % (clip.seconds + 0.01)) / clip.seconds;
      void cast.pose(actor, { ...clip, at: Math.min(1, at) });
    } else since = performance.now();
    scene.render();
  });
  addEventListener("resize", () => scene.getEngine().resize());
  return stage;
}

async function showModel(file: string): Promise<void> {
  const { cast, scene } = await openStage();
  scene.getEngine().resize();
  clip = undefined;
  if (actor) stage!.leave(actor);
  actor = await stage!.enter({ key: bodyKeyOf(file), model: `/files/${file}`, x: 0, z: 0, yaw: 0 });
  const { min, max } = actor.getHierarchyBoundingVectors();
  const tall = max.y - min.y;
  const size = max.subtract(min).length();
  const near: View = { alpha: 1.1, beta: 1.3, radius: size * 1.5, target: [0, (min.y + max.y) / 2, 0] };
  const button = (text: string, click: () => void) => {
    const made = document.createElement("button");
    made.textContent = text;
    made.onclick = click;
    tools.append(made);
  };
  tools.replaceChildren(`${tall.toFixed(2)} m tall`);
  button("Close", () => stage!.look(near));
  button("As one plays", () => stage!.look({ ...near, beta: 1.05, radius: 12 }));
  stage!.look(near);
  const from = `/files/${clipFileOf(file)}`;
  for (const found of await cast.clipsOf(from)) button(found.name, () => (clip = { file: from, ...found }));
}

async function show(): Promise<void> {
  const place = decodeURIComponent(location.hash.slice(1)) || folderOf(files[0] ?? "");
  const isFile = files.includes(place);
  title.textContent = place;
  tools.replaceChildren();
  sheet.hidden = isFile;
  canvas.hidden = !isFile || !isModel(place);
  picture.hidden = !isFile || isModel(place);
  if (!isFile) showSheet(place);
  else if (isModel(place)) await showModel(place);
  else picture.src = `/files/${place}`;
}

search.oninput = () => {
  listFolders();
  void show();
};
addEventListener("hashchange", () => void show());
listFolders();
await show();
