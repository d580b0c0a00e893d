import { findDefaultLayer, isLayer, layerSelector } from './layerMark.ts';
import { MODALITY, type Modality } from './popupOptions.ts';

const focusMark = 'kx-focus-within';
/** Attribute of layers that block the content under them. */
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

/** Returns the popup that a layer contains. */
export function getPopupIn(layer: Element): Element | undefined {
  return [...layer.children].find((child) => !isLayer(child) && !isOverlay(child));
}

/** Marks the layer that has the focus, and removes the mark from all others. */
export function markFocus(layer: Element | null): void {
  for (const other of findDefaultLayer()?.querySelectorAll(`${layerSelector}.${focusMark}`) ?? []) {
    if (other !== layer) other.classList.remove(focusMark);
  }
  layer?.classList.add(focusMark);
}

/** Whether a layer was the last one with the focus, even if the focus has been lost since. */
export function isMarkedFocus(layer: Element): boolean {
  return layer.classList.contains(focusMark);
}

/** Covers everything under a layer. */
function addOverlay(layer: Element): void {
  const overlay = document.createElement('div');
  overlay.className = overlayClass;
  // Pressing the overlay must leave the focus in the popup, which then continues to receive keys.
  overlay.addEventListener('mousedown', (event) => event.preventDefault());
  // A tap on the overlay may close the popup. The click that follows would then hit the content below.
  overlay.addEventListener('touchend', (event) => event.preventDefault());
  layer.before(overlay);
}

/** Fades out the overlay while its popup is closing. */
export function fadeOverlay(layer: Element): void {
  const { previousElementSibling: previousElement } = layer;
  if (isModal(layer) && isOverlay(previousElement)) previousElement?.classList.add(`${overlayClass}-leaving`);
}

/** Changes whether a layer blocks the content under it. */
export function applyModality(layer: Element, modality: Modality): void {
  if (modalities.get(layer) === modality) return;
  modalities.set(layer, modality);
  const { previousElementSibling: previousElement } = layer;
  if (modality === MODALITY.MODAL) {
    addOverlay(layer);
    markFocus(null);
  } else if (isModal(layer) && isOverlay(previousElement)) {
    previousElement?.remove();
  }
  layer.toggleAttribute(modalMark, modality === MODALITY.MODAL);
  document.body.classList.toggle('kx-overflow-hidden', hasModalDialogOpen());
  updateAriaModal(layer);
}

/**
 * Keeps screen readers in the topmost modal dialog. Call this after a layer has changed. While other popups that belong
 * to the dialog are open, screen readers may leave it: those popups are outside the dialog's element, and would be
 * unreachable.
 */
export function updateAriaModal(layer: Element): void {
  const modalLayers = [...(findDefaultLayer()?.querySelectorAll(`[${modalMark}]`) ?? [])];
  const top = modalLayers.at(-1);
  for (const each of [layer, ...modalLayers]) {
    const popup = getPopupIn(each);
    if (!popup) continue;
    const isTopmost = each === top && ![...each.children].some(isLayer);
    popup.ariaModal = isTopmost && popup.matches('[role=dialog], [role=alertdialog]') ? 'true' : null;
  }
}
