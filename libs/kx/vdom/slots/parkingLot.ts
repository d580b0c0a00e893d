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

/** Keeps the nodes in the page that were put into components which don't show them now. */
export const SlotParkingLot = {
  parkNode(node: Node): void {
    openLot().append(node);
    subtrees.current.subtreeHidden(node);
  },

  isParked(node: Node): boolean {
    return lot !== undefined && node.parentNode === lot;
  },

  /** Their component left the page, and so do they. */
  disconnectNodes(slots: SlotMap): void {
    for (const node of Object.values(slots).flat()) if (SlotParkingLot.isParked(node)) lot?.removeChild(node);
    SlotParkingLot.closeIfEmpty();
  },

  /** Takes in all that have no place elsewhere. */
  reconnectNodes(slots: SlotMap): void {
    for (const node of Object.values(slots).flat()) if (!node.parentNode) SlotParkingLot.parkNode(node);
  },

  closeIfEmpty(): void {
    if (lot && !lot.firstChild) lot.remove();
  },
};
