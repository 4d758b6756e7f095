/** The items in a body's hands: the weapon, the assassin's second dagger, the warrior's shield. */
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { ShieldLook } from "#entities/gear/looks/shield-looks";
import type { WeaponLook } from "#entities/gear/looks/weapon-looks";
import { type Grip, gripTransform, mirrorGrip, weaponKindOf } from "#entities/gear/weapon-grips";
import type { AvatarKind } from "./avatar-options";

export interface Hands {
  /** Model key of the body, because the hands of each one are in a slightly different place. */
  body: string;
  right: TransformNode | null;
  left: TransformNode | null;
}

export interface HeldItem {
  readonly node: TransformNode;
  readonly hand: TransformNode;
  readonly grip: Grip;
  readonly scale: number;
}

/** Mesh names of weapons that are part of a body's model. */
export const BUILTIN_WEAPON_PATTERN = /sword|knife|dagger|blade|axe/i;
const RIGHT_HAND_BONES = ["handslot.r", "hand.r"];
const LEFT_HAND_BONES = ["handslot.l", "hand.l"];

export function handsOf(root: TransformNode, body: string): Hands {
  const nodes = root.getChildTransformNodes(false);
  const first = (names: readonly string[]): TransformNode | null =>
    names.map((name) => nodes.find((node) => node.name === name)).find(Boolean) ?? null;
  return { body, right: first(RIGHT_HAND_BONES), left: first(LEFT_HAND_BONES) };
}

export function putInHand({ node, hand, grip, scale }: HeldItem): void {
  node.parent = hand;
  node.rotationQuaternion = null;
  node.position.fromArray(grip.pos as unknown as number[]);
  node.rotation.fromArray(grip.rot as unknown as number[]);
  node.scaling.setAll(scale);
}

export class HeldItems {
  right: HeldItem | null = null;
  left: HeldItem | null = null;
  /** Meshes of the weapon, in both hands. */
  meshes: AbstractMesh[] = [];
  private weapon: { node: TransformNode; look: WeaponLook } | null = null;
  private shield: { node: TransformNode; look: ShieldLook } | null = null;

  constructor(private readonly kind: AvatarKind) {}

  /** Meshes of the weapon and the shield. */
  get all(): readonly AbstractMesh[] {
    return this.shield ? [...this.meshes, ...withVertices(this.shield.node)] : this.meshes;
  }

  /** Number of held items. */
  get count(): number {
    return [this.right, this.left, this.shield].filter(Boolean).length;
  }

  /** Takes ownership of the item. Disposes it if the body has no hand for it. */
  setWeapon(node: TransformNode | null, look: WeaponLook | null, hands: Hands): void {
    this.dropWeapon();
    if (node && look && hands.right) {
      this.weapon = { node, look };
      this.attachWeapon(hands);
    } else node?.dispose();
  }

  setShield(node: TransformNode | null, look: ShieldLook | null, hands: Hands): void {
    this.shield?.node.dispose();
    this.shield = null;
    if (node && look && hands.left) {
      this.shield = { node, look };
      this.attachShield(hands);
    } else node?.dispose();
  }

  /** Detaches the items. Call it before the body is disposed, which would dispose them as well. */
  release(): void {
    this.left?.node.dispose();
    if (this.weapon) this.weapon.node.parent = null;
    if (this.shield) this.shield.node.parent = null;
    this.right = this.left = null;
    this.meshes = [];
  }

  /** Puts the items into the hands of a new body. Returns what had to be dropped. */
  takeUp(hands: Hands): { weaponLost: boolean; shieldLost: boolean } {
    const weaponLost = this.weapon !== null && !hands.right;
    const shieldLost = this.shield !== null && !hands.left;
    if (weaponLost) this.dropWeapon();
    else if (this.weapon) this.attachWeapon(hands);
    if (shieldLost) this.setShield(null, null, hands);
    else if (this.shield) this.attachShield(hands);
    return { weaponLost, shieldLost };
  }

  private dropWeapon(): void {
    this.left?.node.dispose();
    this.weapon?.node.dispose();
    this.weapon = this.right = this.left = null;
    this.meshes = [];
  }

  private attachWeapon({ body, right, left }: Hands): void {
    if (!this.weapon || !right) return;
    const { node, look } = this.weapon;
    const kind = this.kind === "monster" ? "sword" : weaponKindOf(this.kind);
    this.right = { node, hand: right, grip: gripTransform(look.grip, body, kind, "r"), scale: look.scale };
    putInHand(this.right);
    this.meshes = withVertices(node);

    const copy = this.kind === "assassin" && left ? node.clone("heldOff", left) : null;
    if (!copy || !left) return;
    this.left = {
      node: copy,
      hand: left,
      grip: gripTransform(mirrorGrip(look.grip), body, kind, "l"),
      scale: look.scale,
    };
    putInHand(this.left);
    this.meshes.push(...withVertices(copy));
  }

  private attachShield({ body, left }: Hands): void {
    if (!this.shield || !left) return;
    const { node, look } = this.shield;
    putInHand({ node, hand: left, grip: gripTransform(look.grip, body, "shield", "l"), scale: look.scale });
  }
}

function withVertices(node: TransformNode): AbstractMesh[] {
  return node.getChildMeshes().filter((mesh) => mesh.getTotalVertices() > 0);
}
