import type { BaseCustomElementBridge } from './bridge.ts';
import { tagNameToElementClassName } from './elementNames.ts';
import type { ElementState } from './elementState.ts';
import type { ElementMetadata, PropertiesMetadata } from './metadata.ts';

export interface ElementDescriptor {
  readonly metadata?: ElementMetadata;
  /** Same as `metadata`, plus a listener property for each event. */
  readonly _metadata?: ElementMetadata;
}

export interface ElementRegistration {
  readonly descriptor: ElementDescriptor;
  /** Creates the bridge of an element. Undefined for virtual-DOM elements. */
  readonly createBridge?: (state: ElementState) => BaseCustomElementBridge;
  readonly stateClass: new (element: HTMLElement) => ElementState;
  readonly composite?: boolean;
  readonly vcomp?: boolean;
}

/** Registrations by tag, both in lower case and in upper case, as in `element.tagName`. */
const registrations = new Map<string, ElementRegistration>();

/** Keys under which elements store their own state and bridge. This makes finding them fast. */
const stateKey = Symbol('state');
const bridgeKey = Symbol('bridge');

interface Registered {
  [stateKey]?: ElementState;
  [bridgeKey]?: BaseCustomElementBridge | undefined;
}

/** Registers a tag as a custom element. Does nothing if the tag is already registered. */
export function registerElement(
  tag: string,
  registration: ElementRegistration,
  elementClass: CustomElementConstructor,
): void {
  const upperCase = tag.toUpperCase();
  if (registrations.has(upperCase)) return;
  if (!registration.descriptor) throw new Error(`Custom element ${tag} must be registered with a descriptor.`);
  registrations.set(tag, registration);
  registrations.set(upperCase, registration);
  Object.defineProperty(elementClass, 'name', { value: tagNameToElementClassName(tag) });
  customElements.define(tag, elementClass);
}

export function getElementRegistration(tag: string): ElementRegistration | undefined {
  return registrations.get(tag);
}

export function isElementRegistered(tag: string): boolean {
  return registrations.has(tag);
}

export function isComposite(tag: string): boolean {
  return registrations.get(tag)?.composite ?? false;
}

export function isVComponent(tag: string): boolean {
  return registrations.get(tag)?.vcomp ?? false;
}

export function getElementDescriptor(tag: string): ElementDescriptor {
  return registrations.get(tag)?.descriptor ?? {};
}

export function getPropertiesForElementTag(tag: string): PropertiesMetadata {
  const { _metadata, metadata } = getElementDescriptor(tag);
  return (_metadata ?? metadata)?.properties ?? {};
}

export function getElementProperties(element: Element): PropertiesMetadata {
  return getPropertiesForElementTag(element.tagName);
}

/** Returns the object that manages the creation of this element. Undefined if the tag isn't registered. */
export function getElementState(element: Element): ElementState | undefined {
  const holder: Element & Registered = element;
  if (holder[stateKey]) return holder[stateKey];
  const registration = registrations.get(element.tagName);
  if (!registration || !(element instanceof HTMLElement)) return undefined;
  const state = new registration.stateClass(element);
  holder[stateKey] = state;
  return state;
}

export function getElementBridge(element: Element): BaseCustomElementBridge | undefined {
  const holder: Element & Registered = element;
  if (holder[bridgeKey]) return holder[bridgeKey];
  const state = getElementState(element);
  if (state) holder[bridgeKey] = registrations.get(element.tagName)?.createBridge?.(state);
  return holder[bridgeKey];
}

/** Whether the element already has a bridge. Doesn't create one, unlike `getElementBridge`. */
export function hasElementBridge(element: Element & Registered): boolean {
  return element[bridgeKey] !== undefined;
}
