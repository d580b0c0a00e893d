import type { Peer } from '../component/contract.ts';
import type { Displayable } from '../scene/displayable.ts';

interface Association {
  /** Event manager that registered the peer. Items of a nested component are also inside the outer one. */
  readonly owner: object;
  readonly peer: Peer;
}

export interface FoundPeer {
  readonly logicalObject?: Peer;
  readonly displayable?: Displayable;
}

const associations = new WeakMap<Displayable, readonly Association[]>();

export function associate(owner: object, node: Displayable, peer: Peer | undefined, isReplacing: boolean): void {
  const known = isReplacing ? [] : (associations.get(node) ?? []);
  associations.set(node, peer ? [...known, { owner, peer }] : known);
}

/** Returns the owner's peer for the node or, unless `isThisNodeOnly`, for the nearest ancestor that has one. */
export function findPeer(owner: object, node: Displayable | undefined, isThisNodeOnly: boolean): FoundPeer {
  for (let at = node; at; at = isThisNodeOnly ? undefined : at.getParent()) {
    const found = associations.get(at)?.find((one) => one.owner === owner);
    if (found) return { logicalObject: found.peer, displayable: at };
  }
  return {};
}
