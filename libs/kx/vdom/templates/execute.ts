import { type ComponentChild, createElement } from 'preact';
import { getRenderer } from './renderCallback.ts';
import { RenderedTemplate } from './renderedTemplate.ts';
import { TemplateView } from './templateView.ts';

/**
 * Returns the content with which a component shows data in a template. `element` is the component's element, whose
 * binding context the template can use.
 */
export function execute(element: Element, template: HTMLTemplateElement, data: unknown): ComponentChild {
  return getRenderer(template)
    ? createElement(RenderedTemplate, { template, data })
    : createElement(TemplateView, { element, template, data });
}

/**
 * Same as `execute`, but for nodes outside the page, such as a fragment from a view model. The nodes themselves are the
 * template.
 */
export function executeFragment(element: Element | null, nodes: Node, data: unknown): ComponentChild {
  return createElement(TemplateView, { element, template: nodes, data });
}
