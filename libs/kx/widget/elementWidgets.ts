import { isElementRegistered } from '../elements/registry.ts';
import type { BaseComponent } from './baseComponent.ts';
import type { BaseOptions } from './optionOwner.ts';
import type { WidgetHost } from './widgetHost.ts';

/** A widget class that can be instantiated. */
export type WidgetType<Widget extends BaseComponent = BaseComponent, Options extends object = BaseOptions> = new (
  element: HTMLElement,
  options: Options,
  host?: WidgetHost,
) => Widget;

const key = Symbol('widgets');

interface WithWidgets {
  [key]?: BaseComponent[];
}

/**
 * Creates a widget on an element. Don't call constructors of widgets directly, because they only store their arguments.
 */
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

/** Returns the widgets on an element, in the order of their creation. */
export function getWidgets(element: Element & WithWidgets): readonly BaseComponent[] {
  return element[key] ?? [];
}

/** Returns the widget of this class on an element. */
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
 * Removes an element permanently, and destroys the plain widgets on it and inside it. Widgets inside custom elements
 * stay, because a custom element may return to the page and still needs them.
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
