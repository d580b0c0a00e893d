import { propertyNameToChangeEventType } from '../elements/attributeNames.ts';
import { getElementDescriptor, getElementProperties } from '../elements/registry.ts';
import type { OptionChange } from './options/flags.ts';
import type { WidgetHost } from './widgetHost.ts';

export interface TriggerResult {
  /** False if a listener canceled the event. */
  readonly proceed: boolean;
  readonly event: CustomEvent<Readonly<Record<string, unknown>>> | null;
}

/**
 * Value of an option with the name of an event. It is called after all listeners, and can return false to cancel the
 * event.
 */
export type WidgetCallback = (event: CustomEvent, data: Readonly<Record<string, unknown>>) => unknown;

const notFired: TriggerResult = { proceed: true, event: null };

/** Returns "kxClose" for "close". */
function elementEventType(type: string): string {
  return `kx${type.charAt(0).toUpperCase()}${type.slice(1)}`;
}

export function triggerOnPlainWidget(
  element: HTMLElement,
  type: string,
  data: Readonly<Record<string, unknown>>,
  callback: unknown,
): TriggerResult {
  const event = new CustomEvent(`kx${type}`.toLowerCase(), { detail: data, bubbles: true, cancelable: true });
  element.dispatchEvent(event);
  const answer: unknown = typeof callback === 'function' ? callback.call(element, event, data) : undefined;
  return { proceed: answer !== false && !event.defaultPrevented, event };
}

/** Fires an event on a custom element, if its metadata declares the event. */
export function triggerOnElement(
  { element }: WidgetHost,
  type: string,
  data: Readonly<Record<string, unknown>>,
): TriggerResult {
  const eventType = elementEventType(type);
  const { events = {} } = getElementDescriptor(element.tagName).metadata ?? {};
  if (!Object.hasOwn(events, eventType)) return notFired;
  const event = new CustomEvent(eventType, { detail: data, bubbles: true, cancelable: true });
  return { proceed: element.dispatchEvent(event), event };
}

export function triggerPropertyChange(host: WidgetHost, change: OptionChange, originalEvent: Event | undefined): void {
  const { option, optionMetadata, ...detail } = change;
  const property = host.getPropertyForAlias(option);
  if (!Object.hasOwn(getElementProperties(host.element), property)) return;
  const { writeback: _writeback, component: _component, ...metadata } = optionMetadata;
  const event = { ...detail, ...metadata, ...(originalEvent && { originalEvent }) };
  host.element.dispatchEvent(new CustomEvent(propertyNameToChangeEventType(property), { detail: event }));
}
