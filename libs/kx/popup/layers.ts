import { getUniqueId } from '../elements/uniqueId.ts';
import { attempt } from './attempt.ts';
import { containerId, findDefaultLayer, isLayer, layerSelector, surrogateMark } from './layerMark.ts';
import { applyModality, getPopupIn, isModal, updateAriaModal } from './modality.ts';
import {
  LAYER_LEVEL,
  MODALITY,
  type Modality,
  type OwnerEvent,
  type PopupEvents,
  type PopupOptions,
} from './popupOptions.ts';
import { PopupPlace } from './popupPlace.ts';
import { TargetFollower } from './position/targetFollower.ts';
import { postOrderVisit, preOrderVisit, VISIT_RESULT } from './visit.ts';
import './layers.css';

interface LayerData {
  readonly place: PopupPlace;
  events?: PopupEvents;
  /** Options with which the popup was opened, for its callbacks. */
  options?: PopupOptions;
  readonly follower: TargetFollower;
  /** True when the user has closed the popup while it was still opening. */
  mustCloseOnceOpen?: boolean;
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

/** Returns the element that contains all layers, and creates it if necessary. It's removed with the last layer. */
export function getDefaultLayer(): HTMLElement {
  const existing = findDefaultLayer();
  if (existing) return existing;
  const container = document.createElement('div');
  container.id = containerId;
  document.body.prepend(container);
  return container;
}

/** Returns the layer that contains an element. If there is none, returns the container of all layers. */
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

/** Lets the user close a popup that is still opening, before its callbacks are registered. */
export function beginOpening(popup: Element, options: PopupOptions): void {
  const layer = popupLayers.get(popup);
  const data = layer && layerData.get(layer);
  if (data) data.options = options;
}

/** Makes a popup close as soon as it's open. Returns false if it isn't opening. */
export function closeOnceOpen(layer: Element): boolean {
  const data = layerData.get(layer);
  if (!data?.options || data.events) return false;
  data.mustCloseOnceOpen = true;
  return true;
}

export function shouldCloseOnceOpen(layer: Element): boolean {
  return layerData.get(layer)?.mustCloseOnceOpen === true;
}

/**
 * Whether a key pressed on an element is meant for a popup: if the popup is modal, if the element is in the popup or in
 * its launcher, or if nothing has the focus.
 */
export function isKeyFor(layer: Element, target: Element): boolean {
  const launcher = layerData.get(layer)?.options?.launcher;
  return isModal(layer) || target === document.body || layer.contains(target) || launcher?.contains(target) === true;
}

/** Calls back when a popup has lost its place in the page or in its layer, immediately if that has already happened. */
export function onPlaceLost(layer: Element, callback: () => void): void {
  layerData.get(layer)?.place.onLost(callback);
}

/** Calls a callback of a popup's owner. Returns false if the owner has none for this event. */
export function callOwner(layer: Element, event: OwnerEvent): boolean {
  const { events, options } = layerData.get(layer) ?? {};
  const callback = events?.[event];
  if (!callback || !options) return false;
  callback(options);
  return true;
}

export function getFollower(layer: Element): TargetFollower | undefined {
  return layerData.get(layer)?.follower;
}

/** Visits all layers inside an element, topmost first. */
export function visitLayers(root: Element | null, visitor: (layer: HTMLElement) => unknown): void {
  const visit = (layer: HTMLElement) => {
    visitor(layer);
    return VISIT_RESULT.ACCEPT;
  };
  if (root) postOrderVisit(root, visit);
}

/** Returns the topmost layer whose popup is modal or can be closed by the user. */
export function findTopDismissibleLayer(): HTMLElement | undefined {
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

/** Moves a popup from its place in the page into a layer above the page. */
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
  layerData.set(layer, { place, follower: new TargetFollower(popup, layer) });
  popupLayers.set(popup, layer);
  applyModality(layer, modality);
  updateAriaModal(ancestor);
}

/**
 * Closes the popups that were opened from a popup, then moves it back to its place in the page. If that place has left
 * the page, the popup leaves it too.
 */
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
  data.follower.end();
  layerData.delete(layer);
  popupLayers.delete(popup);
  data.place.restorePopup();
  const { parentElement: ancestor } = layer;
  layer.remove();
  if (ancestor) updateAriaModal(ancestor);
  const container = findDefaultLayer();
  if (container?.childElementCount === 0) container.remove();
}
