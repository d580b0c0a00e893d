import { type ComponentChild, createElement } from 'preact';
import { getRenderer } from './renderCallback.ts';
import { RenderedTemplate } from './renderedTemplate.ts';
import { TemplateView } from './templateView.ts';

/** What a component renders to show data by a template. `element` is the component's, whose surroundings it may name. */
export function execute(element: Element, template: HTMLTemplateElement, data: unknown): ComponentChild {
  return getRenderer(template)
    ? createElement(RenderedTemplate, { template, data })
    : createElement(TemplateView, { element, template, data });
}

/** The same for nodes that stand in no page, such as a fragment that a view model made. They are the template. */
export function executeFragment(element: Element | null, nodes: Node, data: unknown): ComponentChild {
  return createElement(TemplateView, { element, template: nodes, data });
}
