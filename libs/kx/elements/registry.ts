import type { BaseCustomElementBridge } from './bridge.ts';
import { tagNameToElementClassName } from './elementNames.ts';
import type { ElementState } from './elementState.ts';
import type { ElementMetadata, PropertiesMetadata } from './metadata.ts';

export interface ElementDescriptor {
  readonly metadata?: ElementMetadata;
  /** The same with the listener properties that follow from it. */
  readonly _metadata?: ElementMetadata;
}

export interface ElementRegistration {
  readonly descriptor: ElementDescriptor;
  /** Makes the bridge of one element. Virtual-DOM elements have none. */
  readonly createBridge?: (state: ElementState) => BaseCustomElementBridge;
  readonly stateClass: new (element: HTMLElement) => ElementState;
  readonly composite?: boolean;
  readonly vcomp?: boolean;
}

/** By tag, in lower case and as elements report it, in upper case. */
const registrations = new Map<string, ElementRegistration>();

/** Hidden keys that elements carry, so that finding what belongs to one costs no search. */
const stateKey = Symbol('state');
const bridgeKey = Symbol('bridge');

interface Registered {
  [stateKey]?: ElementState;
  [bridgeKey]?: BaseCustomElementBridge | undefined;
}

/** Makes an element of the page from a tag. A tag that is registered stays as it is. */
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

/** What drives the creation of this element. Elements of tags that are not registered have none. */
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

/** Whether anything was asked of this element yet, and so whether it can have missed a change. */
export function hasElementBridge(element: Element & Registered): boolean {
  return element[bridgeKey] !== undefined;
}
