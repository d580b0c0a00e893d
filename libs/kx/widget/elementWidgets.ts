import { isElementRegistered } from '../elements/registry.ts';
import type { BaseComponent } from './baseComponent.ts';
import type { BaseOptions } from './optionOwner.ts';
import type { WidgetHost } from './widgetHost.ts';

/** A class of widgets that can be made. */
export type WidgetType<Widget extends BaseComponent = BaseComponent, Options extends object = BaseOptions> = new (
  element: HTMLElement,
  options: Options,
  host?: WidgetHost,
) => Widget;

const key = Symbol('widgets');

interface WithWidgets {
  [key]?: BaseComponent[];
}

/** Makes a widget on an element. Widgets are made only here, since their constructor does no more than take what it gets. */
export function createWidget<Widget extends BaseComponent, Options extends object>(
  type: WidgetType<Widget, Options>,
  element: HTMLElement & WithWidgets,
  options: NoInfer<Options>,
  host?: WidgetHost,
): Widget {
  const widget = new type(element, options, host);
  element[key] ??= [];
  element[key].push(widget);
  widget.create();
  return widget;
}

/** The widgets on an element in the order in which they were made. */
export function getWidgets(element: Element & WithWidgets): readonly BaseComponent[] {
  return element[key] ?? [];
}

/** The widget of this class on an element. */
export function getWidget<Widget extends BaseComponent>(
  element: Element,
  type: abstract new (...parameters: never) => Widget,
): Widget | undefined {
  return getWidgets(element).find((widget): widget is Widget => widget instanceof type);
}

export function forgetWidget(element: Element & WithWidgets, widget: BaseComponent): void {
  const others = getWidgets(element).filter((other) => other !== widget);
  if (others.length > 0) element[key] = others;
  else delete element[key];
}

/**
 * Takes an element out of the page for good, and ends the plain widgets on it and in it. What stands in a custom element
 * stays: that one may come back, and has it in use as long as it lives.
 */
export function removeNode(element: Element): void {
  for (const host of [element, ...element.querySelectorAll('.kx-component-initnode')]) {
    if (isInCustomElement(host, element)) continue;
    for (const widget of getWidgets(host)) if (!widget._IsCustomElement()) widget.destroy();
  }
  element.remove();
}

function isInCustomElement(element: Element, root: Element): boolean {
  const { parentElement } = element;
  if (element === root || !parentElement) return false;
  return isElementRegistered(parentElement.tagName) || isInCustomElement(parentElement, root);
}
