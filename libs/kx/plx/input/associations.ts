import type { Id, Peer } from '../component/contract.ts';
import type { Displayable } from '../scene/displayable.ts';

interface Owner {
  /** Selects an item that has left the view since the user pressed it. Does nothing if the item no longer exists. */
  selectUndrawn(id: Id, isAdding: boolean): void;
}

export interface Association {
  /**
   * Event manager that registered the peer. Distinguishes items of a nested component from those of the component
   * around it.
   */
  readonly owner: Owner;
  readonly peer: Peer;
}

export interface FoundPeer {
  readonly logicalObject?: Peer;
  readonly displayable?: Displayable;
}

const associations = new WeakMap<Displayable, readonly Association[]>();

export function associate(owner: Owner, node: Displayable, peer: Peer | undefined, isReplacing: boolean): void {
  const existing = isReplacing ? [] : (associations.get(node) ?? []);
  associations.set(node, peer ? [...existing, { owner, peer }] : existing);
}

export const getAssociations = (node: Displayable): readonly Association[] => associations.get(node) ?? [];

/** Returns the owner's peer for the node or, unless `isThisNodeOnly`, for the nearest ancestor that has one. */
export function findPeer(owner: Owner, node: Displayable | undefined, isThisNodeOnly: boolean): FoundPeer {
  for (let current = node; current; current = isThisNodeOnly ? undefined : current.getParent()) {
    const found = associations.get(current)?.find((one) => one.owner === owner);
    if (found) return { logicalObject: found.peer, displayable: current };
  }
  return {};
}
