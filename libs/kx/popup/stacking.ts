/*
 * Determines which of two elements in the document overlaps the other, and from that whether an
 * element is out of reach below a modal popup. Each element becomes a chain of computed styles
 * from the root down, which `compareStacking` compares. The modal check first picks the topmost
 * outer layer, then looks for a modal layer in it.
 */
import { getCSSLengthAsFloat, getCSSLengthAsInt } from '../kernel/dom/cssLength.ts';
import { findDefaultLayer } from './layerMark.ts';
import { isModal } from './modality.ts';
import { compareStacking, type Order, type Stacked } from './stackingOrder.ts';
import { postOrderVisit, preOrderVisit, VISIT_RESULT } from './visit.ts';

function chainOf(element: Element): readonly Stacked[] {
  const { position, opacity, zIndex } = getComputedStyle(element);
  const { parentElement } = element;
  const ownStacking = {
    position,
    opacity: getCSSLengthAsFloat(opacity),
    zIndex: getCSSLengthAsInt(zIndex),
    index: parentElement ? [...parentElement.children].indexOf(element) : 0,
  };
  return parentElement ? [...chainOf(parentElement), ownStacking] : [ownStacking];
}

/** Returns -1 if the first element is below the second one, 1 if it's above it, and 0 for the same element. */
export function compareStackingContexts(first: Element, second: Element): Order {
  return compareStacking(chainOf(first), chainOf(second));
}

function findTopLayer(): Element | undefined {
  const container = findDefaultLayer();
  let top: Element | undefined;
  const visitor = (layer: Element, { level }: { readonly level: number }) => {
    if (level > 0) return VISIT_RESULT.REJECT;
    if (!top || compareStackingContexts(layer, top) > 0) top = layer;
    return VISIT_RESULT.ACCEPT;
  };
  if (container) preOrderVisit(container, visitor);
  return top;
}

/**
 * Falls back to the top layer itself if the visit finds no modal layer inside it.
 */
function findTopModalLayer(top: Element): Element | undefined {
  let modal = isModal(top) ? top : undefined;
  const visitor = (layer: Element) => {
    if (!isModal(layer)) return VISIT_RESULT.ACCEPT;
    modal = layer;
    return VISIT_RESULT.COMPLETE;
  };
  postOrderVisit(top, visitor);
  return modal;
}

/** Whether the user can reach an element while modal popups are open. */
export function isAboveTopModalLayer(element: Element | null | undefined): boolean {
  const top = element && findTopLayer();
  const modal = top && findTopModalLayer(top);
  // Without an open modal popup, or without an element, the answer is true. Content of the modal
  // layer counts as reachable before any stacking is compared.
  return !modal || modal.contains(element) || compareStackingContexts(modal, element) < 0;
}
