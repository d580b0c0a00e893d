import { findDefaultLayer, isLayer, layerSelector } from './layerMark.ts';
import { MODALITY, type Modality } from './popupOptions.ts';

const focusMark = 'kx-focus-within';
/** On layers that keep the user from what is under them. */
const modalMark = 'data-kx-modal';
const overlayClass = 'kx-component-overlay';

const modalities = new WeakMap<Element, Modality>();

export function isModal(layer: Element): boolean {
  return layer.hasAttribute(modalMark);
}

export function hasModalDialogOpen(): boolean {
  return !!findDefaultLayer()?.querySelector(`[${modalMark}]`);
}

export function isOverlay(node: Node | null): boolean {
  return node instanceof Element && node.classList.contains(overlayClass);
}

/** The popup for which a layer is there. */
export function getPopupIn(layer: Element): Element | undefined {
  return [...layer.children].find((child) => !isLayer(child) && !isOverlay(child));
}

/** Marks the one layer that the focus is in. */
export function markFocus(layer: Element | null): void {
  for (const other of findDefaultLayer()?.querySelectorAll(`${layerSelector}.${focusMark}`) ?? []) {
    if (other !== layer) other.classList.remove(focusMark);
  }
  layer?.classList.add(focusMark);
}

/** Whether the user was in a layer last, also when the focus has been lost since. */
export function isMarkedFocus(layer: Element): boolean {
  return layer.classList.contains(focusMark);
}

/** Covers all that lies under a layer. */
function addOverlay(layer: Element): void {
  const overlay = document.createElement('div');
  overlay.className = overlayClass;
  // A press on it leaves the focus in the popup, which goes on to hear keys.
  overlay.addEventListener('mousedown', (event) => event.preventDefault());
  // A tap on it may close the popup. The click that follows would then hit what lies below.
  overlay.addEventListener('touchend', (event) => event.preventDefault());
  layer.before(overlay);
}

/** Lets the page show through again while a popup goes. */
export function fadeOverlay(layer: Element): void {
  const { previousElementSibling: before } = layer;
  if (isModal(layer) && isOverlay(before)) before?.classList.add(`${overlayClass}-leaving`);
}

/** Lets a layer keep the user from what lies under it, or no longer. */
export function applyModality(layer: Element, modality: Modality): void {
  if (modalities.get(layer) === modality) return;
  modalities.set(layer, modality);
  const { previousElementSibling: before } = layer;
  if (modality === MODALITY.MODAL) {
    addOverlay(layer);
    markFocus(null);
  } else if (isModal(layer) && isOverlay(before)) {
    before?.remove();
  }
  layer.toggleAttribute(modalMark, modality === MODALITY.MODAL);
  document.body.classList.toggle('kx-overflow-hidden', hasModalDialogOpen());
  keepReadersInside(layer);
}

/**
 * Keeps screen readers in the topmost modal dialog, after a layer has changed. Since they take that at its word, they may
 * leave while other popups are open that belong to it: these lie beside it.
 */
export function keepReadersInside(layer: Element): void {
  const modalLayers = [...(findDefaultLayer()?.querySelectorAll(`[${modalMark}]`) ?? [])];
  const top = modalLayers.at(-1);
  for (const each of [layer, ...modalLayers]) {
    const popup = getPopupIn(each);
    if (!popup) continue;
    const isAlone = each === top && ![...each.children].some(isLayer);
    popup.ariaModal = isAlone && popup.matches('[role=dialog], [role=alertdialog]') ? 'true' : null;
  }
}
