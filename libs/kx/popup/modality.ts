import { layerSelector } from './layerMark.ts';
import { MODALITY, type Modality } from './options.ts';

const focusMark = 'kx-focus-within';
const overlayClass = 'kx-component-overlay';

interface ModalityData {
  readonly modality: Modality;
  /** Covers all that lies under the layer. */
  readonly overlay?: HTMLElement;
}

const modalities = new WeakMap<Element, ModalityData>();

/** Whether a layer keeps the user from what is under it. */
export function isModal(layer: Element): boolean {
  return layer.ariaModal === 'true';
}

export function hasModalDialogOpen(): boolean {
  return document.querySelector(`${layerSelector}[aria-modal="true"]`) !== null;
}

export function isOverlay(node: unknown): boolean {
  return node instanceof Element && node.classList.contains(overlayClass);
}

/** Marks the one layer that the focus is in. */
export function markFocus(layer: Element | null | undefined): void {
  for (const other of document.querySelectorAll(`${layerSelector}.${focusMark}`)) {
    if (other !== layer) other.classList.remove(focusMark);
  }
  layer?.classList.add(focusMark);
}

/** Lets a layer keep the user from what lies under it, or no longer. */
export function applyModality(layer: Element, modality: Modality): void {
  const before = modalities.get(layer);
  if (before?.modality === modality) return;
  before?.overlay?.remove();
  if (modality === MODALITY.MODAL) {
    const overlay = document.createElement('div');
    overlay.className = overlayClass;
    layer.before(overlay);
    modalities.set(layer, { modality, overlay });
    layer.ariaModal = 'true';
    markFocus(undefined);
  } else {
    modalities.set(layer, { modality });
    layer.ariaModal = null;
  }
  document.body.classList.toggle('kx-overflow-hidden', hasModalDialogOpen());
}
