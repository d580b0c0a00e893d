import { getUniqueId } from '../elements/uniqueId.ts';
import { isLayer, layerSelector, surrogateMark } from './layerMark.ts';
import { applyModality } from './modality.ts';
import {
  LAYER_LEVEL,
  MODALITY,
  type Modality,
  type OwnerEvent,
  type PopupEvents,
  type PopupOptions,
} from './options.ts';
import { Surrogate } from './surrogate.ts';
import { preOrderVisit, VISIT_RESULT } from './visit.ts';
import './layers.css';

const containerId = '__kx_zorder_container';

interface LayerData {
  readonly surrogate: Surrogate;
  events?: PopupEvents;
  /** What the popup was opened with, for its callbacks. */
  options?: PopupOptions;
}

const layerData = new WeakMap<Element, LayerData>();
const popupLayers = new WeakMap<Element, HTMLElement>();

export function findDefaultLayer(): HTMLElement | null {
  return document.getElementById(containerId);
}

export function hasPopupsOpen(): boolean {
  return !!findDefaultLayer()?.querySelector(layerSelector);
}

/** The element that holds all layers. It stands in the page only while there are any. */
export function getDefaultLayer(): HTMLElement {
  const existing = findDefaultLayer();
  if (existing) return existing;
  const container = document.createElement('div');
  container.id = containerId;
  document.body.prepend(container);
  return container;
}

/** The layer in which an element stands, or the one that holds all. */
export function getFirstAncestorLayer(element: Element | null | undefined): HTMLElement {
  return element?.closest<HTMLElement>(layerSelector) ?? getDefaultLayer();
}

export function getOpenPopupLayer(popup: Element): HTMLElement | undefined {
  return popupLayers.get(popup);
}

export function getEvents(layer: Element): PopupEvents | undefined {
  return layerData.get(layer)?.events;
}

export function applyEvents(layer: Element, events: PopupEvents, options?: PopupOptions): void {
  const data = layerData.get(layer);
  if (!data) return;
  data.events = events;
  if (options) data.options = options;
}

/** Whether the place that the popup of a layer had in the page is still there. */
export function hasPlace(layer: Element): boolean {
  return layerData.get(layer)?.surrogate.isConnected ?? false;
}

/** Tells when that place leaves the page. */
export function watchPlace(layer: Element, callback: () => void): void {
  const data = layerData.get(layer);
  if (data) data.surrogate.onremove = callback;
}

/** Asks the owner of a popup for something. False when it takes no notice of that. */
export function callOwner(layer: Element, event: OwnerEvent): boolean {
  const { events, options } = layerData.get(layer) ?? {};
  const callback = events?.[event];
  if (!callback || !options) return false;
  callback(options);
  return true;
}

/** Moves a popup out of its place in the page into a layer above it. */
export function addToAncestorLayer(
  popup: HTMLElement,
  launcher: Element | null | undefined,
  modality: Modality,
  layerSelectors: string,
  layerLevel?: string,
): HTMLElement {
  if (isLayer(popup.parentNode)) throw new Error(`Kestrix Popup is already open - id: ${popup.id}`);
  const ancestor = layerLevel === LAYER_LEVEL.TOP_LEVEL ? getDefaultLayer() : getFirstAncestorLayer(launcher);
  const surrogate = Surrogate.for(popup);
  const layer = document.createElement('div');
  layer.id = popup.id ? `${popup.id}_layer` : getUniqueId();
  layer.className = layerSelectors;
  layer.role = 'presentation';
  layer.setAttribute(surrogateMark, surrogate.id);
  layerData.set(layer, { surrogate });
  popupLayers.set(popup, layer);
  ancestor.append(layer);
  popup.before(surrogate);
  layer.append(popup);
  applyModality(layer, modality);
  return layer;
}

/** Closes the popups that were opened from a popup, and moves it back to its place in the page, or out of it with that. */
export function removeFromAncestorLayer(popup: HTMLElement): void {
  const layer = popupLayers.get(popup);
  const data = layer && layerData.get(layer);
  if (!data) return;
  preOrderVisit(
    layer,
    (inner) => {
      callOwner(inner, 'close');
      return VISIT_RESULT.ACCEPT;
    },
    {},
  );
  applyModality(layer, MODALITY.NONE);
  layerData.delete(layer);
  popupLayers.delete(popup);
  // The place may have left the page together with what it is in, which may come back.
  if (popup.parentNode === layer) data.surrogate.replaceWith(popup);
  data.surrogate.remove();
  layer.remove();
  const container = findDefaultLayer();
  if (container?.childElementCount === 0) container.remove();
}
