import { isElementRegistered } from '../elements/registry.ts';
import type { SubIdLocator } from './baseComponent.ts';
import { getWidgets } from './elementWidgets.ts';

/** Calls a method of a widget by name, such as "option". "instance" returns the widget itself. */
export type WidgetCall = (method: string, ...parameters: readonly unknown[]) => unknown;

function callMethod(target: object, method: string, parameters: readonly unknown[]): unknown {
  const operation: unknown = Reflect.get(target, method);
  return typeof operation === 'function' ? operation.apply(target, parameters) : undefined;
}

/** Returns a function that calls methods of the first widget on an element, or of the one with this name. */
export function __GetWidgetConstructor(element: Element, widgetName?: string): WidgetCall | null {
  const widget = getWidgets(element).find((each) => !widgetName || each.widgetName === widgetName);
  if (!widget) return null;
  return (method, ...parameters) => (method === 'instance' ? widget : callMethod(widget, method, parameters));
}

/** Same as `__GetWidgetConstructor`, but only for plain widgets. Custom elements have their own methods. */
export function getWidgetConstructor(element: Element | null | undefined, widgetName?: string): WidgetCall | null {
  return !element || isElementRegistered(element.tagName) ? null : __GetWidgetConstructor(element, widgetName);
}

export function isComponentInitialized(element: Element, widgetName: string): boolean {
  return (
    element.classList.contains('kx-component-initnode') &&
    getWidgets(element).some((widget) => widget.widgetName === widgetName)
  );
}

export function isComponent(element: Element): boolean {
  return isElementRegistered(element.tagName) || getWidgets(element).length > 0;
}

/** Calls a method of a custom element, or of the widget on a plain element. */
export function callComponentMethod(element: Element, method: string, ...parameters: readonly unknown[]): unknown {
  if (isElementRegistered(element.tagName)) return callMethod(element, method, parameters);
  const widget = __GetWidgetConstructor(element);
  if (!widget) throw new Error('node is not a component element');
  return widget(method, ...parameters);
}

export function getComponentOption(element: Element, name: string): unknown {
  return callComponentMethod(element, isElementRegistered(element.tagName) ? 'getProperty' : 'option', name);
}

export function setComponentOption(element: Element, name: string, value: unknown): void {
  callComponentMethod(element, isElementRegistered(element.tagName) ? 'setProperty' : 'option', name, value);
}

export function getSubIdByNode(component: Element, node: Node): unknown {
  return callComponentMethod(component, 'getSubIdByNode', node);
}

export function getNodeBySubId(component: Element, locator: SubIdLocator): unknown {
  return callComponentMethod(component, 'getNodeBySubId', locator);
}
