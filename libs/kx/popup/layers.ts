import { getUniqueId } from '../elements/uniqueId.ts';
import { attempt } from './attempt.ts';
import { containerId, findDefaultLayer, isLayer, layerSelector, surrogateMark } from './layerMark.ts';
import { applyModality, getPopupIn, isModal, keepReadersInside } from './modality.ts';
import {
  LAYER_LEVEL,
  MODALITY,
  type Modality,
  type OwnerEvent,
  type PopupEvents,
  type PopupOptions,
} from './popupOptions.ts';
import { PopupPlace } from './popupPlace.ts';
import { postOrderVisit, preOrderVisit, VISIT_RESULT } from './visit.ts';
import './layers.css';

interface LayerData {
  readonly place: PopupPlace;
  events?: PopupEvents;
  /** What the popup was opened with, for its callbacks. */
  options?: PopupOptions;
  /** The user has turned away from the popup while it was still opening. */
  isToLeave?: boolean;
}

const layerData = new WeakMap<Element, LayerData>();
const popupLayers = new WeakMap<Element, HTMLElement>();

export function hasPopupsOpen(): boolean {
  return !!findDefaultLayer()?.querySelector(layerSelector);
}

export function findOpenPopups(): Element[] {
  const layers = findDefaultLayer()?.querySelectorAll(layerSelector) ?? [];
  return [...layers].flatMap((layer) => getPopupIn(layer) ?? []);
}

export function getOpenPopupCount(): number {
  return findOpenPopups().length;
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

/** Lets the user turn away from a popup already while it opens: its callbacks come into force only after that. */
export function beginOpening(popup: Element, options: PopupOptions): void {
  const layer = popupLayers.get(popup);
  const data = layer && layerData.get(layer);
  if (data) data.options = options;
}

/** Has a popup left as soon as it is open. False when it is not on its way there. */
export function leaveOnceOpen(layer: Element): boolean {
  const data = layerData.get(layer);
  if (!data?.options || data.events) return false;
  data.isToLeave = true;
  return true;
}

export function isToLeave(layer: Element): boolean {
  return layerData.get(layer)?.isToLeave === true;
}

/** Whether a key that an element gets is meant for a popup: it is in there, on what opened that, or nowhere. */
export function isKeyFor(layer: Element, target: Element): boolean {
  const launcher = layerData.get(layer)?.options?.launcher;
  return isModal(layer) || target === document.body || layer.contains(target) || launcher?.contains(target) === true;
}

/** Tells when a popup has lost its place in the page or in its layer, be it already. */
export function onPlaceLost(layer: Element, callback: () => void): void {
  layerData.get(layer)?.place.onLost(callback);
}

/** Asks the owner of a popup for something. False when it takes no notice of that. */
export function callOwner(layer: Element, event: OwnerEvent): boolean {
  const { events, options } = layerData.get(layer) ?? {};
  const callback = events?.[event];
  if (!callback || !options) return false;
  callback(options);
  return true;
}

/** Visits all layers inside one, each after those that lie above it. */
export function visitLayers(root: Element | null, visitor: (layer: HTMLElement) => unknown): void {
  const visit = (layer: HTMLElement) => {
    visitor(layer);
    return VISIT_RESULT.ACCEPT;
  };
  if (root) postOrderVisit(root, visit);
}

/** The topmost layer whose popup the user can leave, or has to. */
export function findTopLeavableLayer(): HTMLElement | undefined {
  let top: HTMLElement | undefined;
  const visit = (layer: HTMLElement) => {
    const { events, options } = layerData.get(layer) ?? {};
    if (!isModal(layer) && !(events ?? options?.events)?.autoDismiss) return VISIT_RESULT.ACCEPT;
    top = layer;
    return VISIT_RESULT.COMPLETE;
  };
  const container = findDefaultLayer();
  if (container) postOrderVisit(container, visit);
  return top;
}

/** Moves a popup out of its place in the page into a layer above it. */
export function addToAncestorLayer(
  popup: HTMLElement,
  launcher: Element | null | undefined,
  modality: Modality,
  layerSelectors: string,
  layerLevel?: string,
): void {
  if (isLayer(popup.parentNode)) throw new Error(`Kestrix Popup is already open - id: ${popup.id}`);
  const ancestor = layerLevel === LAYER_LEVEL.TOP_LEVEL ? getDefaultLayer() : getFirstAncestorLayer(launcher);
  const layer = document.createElement('div');
  layer.id = popup.id ? `${popup.id}_layer` : getUniqueId();
  layer.className = layerSelectors;
  layer.role = 'presentation';
  ancestor.append(layer);
  const place = new PopupPlace(popup, layer);
  layer.setAttribute(surrogateMark, place.id);
  layerData.set(layer, { place });
  popupLayers.set(popup, layer);
  applyModality(layer, modality);
  keepReadersInside(ancestor);
}

/** Closes the popups that were opened from a popup, and moves it back to its place in the page, or out of it with that. */
export function removeFromAncestorLayer(popup: HTMLElement): void {
  const layer = popupLayers.get(popup);
  const data = layer && layerData.get(layer);
  if (!data) return;
  const closeInner = (inner: Element) => {
    attempt('Error closing popup:\n%o', () => callOwner(inner, 'close'));
    return VISIT_RESULT.ACCEPT;
  };
  preOrderVisit(layer, closeInner);
  applyModality(layer, MODALITY.NONE);
  layerData.delete(layer);
  popupLayers.delete(popup);
  data.place.giveBack();
  const { parentElement: ancestor } = layer;
  layer.remove();
  if (ancestor) keepReadersInside(ancestor);
  const container = findDefaultLayer();
  if (container?.childElementCount === 0) container.remove();
}
