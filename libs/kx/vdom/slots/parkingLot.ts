import type { SlotMap } from '../../elements/slots.ts';
import { subtrees } from '../hooks.ts';

let lot: HTMLElement | undefined;

function openLot(): HTMLElement {
  if (!lot) {
    lot = document.createElement('div');
    lot.style.display = 'none';
  }
  if (!lot.isConnected) document.body.append(lot);
  return lot;
}

/** Keeps slot content in the page while its component doesn't show it. */
export const SlotParkingLot = {
  parkNode(node: Node): void {
    openLot().append(node);
    subtrees.current.subtreeHidden(node);
  },

  isParked(node: Node): boolean {
    return lot !== undefined && node.parentNode === lot;
  },

  /** Removes the nodes from the page, because their component has left it. */
  disconnectNodes(slots: SlotMap): void {
    for (const node of Object.values(slots).flat()) if (SlotParkingLot.isParked(node)) lot?.removeChild(node);
    SlotParkingLot.closeIfEmpty();
  },

  /** Parks all nodes that aren't placed elsewhere. */
  reconnectNodes(slots: SlotMap): void {
    for (const node of Object.values(slots).flat()) if (!node.parentNode) SlotParkingLot.parkNode(node);
  },

  closeIfEmpty(): void {
    if (lot && !lot.firstChild) lot.remove();
  },
};
