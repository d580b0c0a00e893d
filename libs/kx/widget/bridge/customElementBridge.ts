/*
 * Turns the metadata of a tag into a registered custom element, by one of two routes. Metadata
 * whose extension has `_WIDGET` gets a WidgetBridge around a widget; other metadata gets a
 * DefinitionElementBridge, which stores the property values itself. Both routes extend the
 * metadata with listener properties, build one definition for the whole tag, and give the registry
 * a factory that makes a bridge from an element's state. The lookups read the registered metadata
 * back by tag name.
 */
import { makeAccessors } from '../../composite/properties.ts';
import { createElementClass } from '../../elements/bridgedElement.ts';
import { ElementState } from '../../elements/elementState.ts';
import { addListenerProperties } from '../../elements/listenerProperties.ts';
import type { ElementMetadata } from '../../elements/metadata.ts';
import { getElementDescriptor, registerElement } from '../../elements/registry.ts';
import { rememberWidgetType } from '../widgetTypes.ts';
import { DefinitionElement, DefinitionElementBridge } from './definitionBridge.ts';
import type { DefinitionElementMetadata, WidgetElementMetadata } from './metadata.ts';
import { defineWidgetElement, WidgetBridge } from './widgetBridge.ts';
import { WidgetElement, WidgetElementState } from './widgetElement.ts';

export interface ElementBridgeDescriptor {
  readonly metadata: WidgetElementMetadata | DefinitionElementMetadata;
  /** Returns the tag of the widget's inner element. Only needed if the tag depends on the custom element. */
  readonly innerDomFunction?: (element: HTMLElement) => string;
}

function isWidgetMetadata(metadata: ElementBridgeDescriptor['metadata']): metadata is WidgetElementMetadata {
  // Tests for the key and not its value, so `_WIDGET: undefined` would still take the widget
  // route.
  return metadata.extension !== undefined && '_WIDGET' in metadata.extension;
}

/** Registers a custom element for a widget, or for a class that renders the element's properties. */
export function register(tag: string, { metadata, innerDomFunction }: ElementBridgeDescriptor): void {
  if (isWidgetMetadata(metadata)) registerWidget(tag, metadata, innerDomFunction);
  else registerDefinition(tag, metadata);
}

/** Returns the metadata of a registered tag. Undefined for other tags. */
export function getMetadata(tag: string): ElementMetadata | undefined {
  // Lower-casing lets callers pass `tagName`, which is upper case for HTML elements in an HTML
  // document.
  return getElementDescriptor(tag.toLowerCase()).metadata;
}

export function isKnownEvent({ localName }: Element, type: string): boolean {
  // Looks at own keys only, so a type such as "toString" isn't taken for an event. A tag without
  // metadata gives false.
  return Object.hasOwn(getMetadata(localName)?.events ?? {}, type);
}

export function isKnownProperty({ localName }: Element, name: string): boolean {
  return Object.hasOwn(getMetadata(localName)?.properties ?? {}, name);
}

/** Returns the property for an option of the widget. Most have the same name. */
export function getPropertyForAlias({ localName }: Element, option: string): string {
  const metadata = getMetadata(localName);
  const aliases = metadata && isWidgetMetadata(metadata) ? metadata.extension._ALIASED_PROPS : undefined;
  // `_ALIASED_PROPS` maps properties to options, so this searches it backwards. With `{ labelText:
  // 'label' }`, "label" gives "labelText", while "value" has no entry and is returned unchanged.
  // If two properties share an option, the first entry wins.
  return Object.entries(aliases ?? {}).find(([, name]) => name === option)?.[0] ?? option;
}

function registerWidget(
  tag: string,
  metadata: WidgetElementMetadata,
  innerDomFunction: ElementBridgeDescriptor['innerDomFunction'],
): void {
  const { _GLOBAL_TRANSFER_ATTRS = [], _WATCHED_ATTRS = [] } = metadata.extension;
  rememberWidgetType(metadata);
  const _metadata = addListenerProperties(metadata);
  // Needs both sets: the declared properties tell which ones belong to the inner element, and the
  // extended ones become the properties of the bridge.
  const definition = defineWidgetElement(metadata, _metadata.properties ?? {}, innerDomFunction);
  const registration = {
    descriptor: { metadata, _metadata },
    stateClass: WidgetElementState,
    createBridge: (state: ElementState) => new WidgetBridge(state, definition),
  };
  // WidgetBridge moves the first kind to the inner element and reports the second to the widget. A
  // name in both lists is moved, not reported.
  const attributes = [..._GLOBAL_TRANSFER_ATTRS, ..._WATCHED_ATTRS];
  registerElement(tag, registration, createElementClass(_metadata, WidgetElement, attributes));
}

function registerDefinition(tag: string, metadata: DefinitionElementMetadata): void {
  const _metadata = addListenerProperties(metadata);
  const properties = _metadata.properties ?? {};
  // The accessors are made once per tag. Each bridge combines them with itself to get the `props`
  // of its instance.
  const definition = { metadata, properties, accessors: makeAccessors(properties) };
  const registration = {
    descriptor: { metadata, _metadata },
    stateClass: ElementState,
    createBridge: (state: ElementState) => new DefinitionElementBridge(state, definition),
  };
  registerElement(tag, registration, createElementClass(_metadata, DefinitionElement));
}
