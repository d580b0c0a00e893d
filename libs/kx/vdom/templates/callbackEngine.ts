import { createElement, render } from 'preact';
import { renderCallbackEngine } from '../../binding/hooks.ts';
import type { TemplateEngine } from '../../kernel/templateEngine.ts';
import { FloatingContainer } from './floatingContainer.ts';
import { getRenderer } from './renderCallback.ts';
import { RenderedTemplate } from './renderedTemplate.ts';

/** Lets components that don't use the virtual DOM show templates that have a render function. */
const callbackEngine: TemplateEngine = {
  execute(component, template, data, _alias, parent) {
    if (!getRenderer(template)) {
      throw new Error(`The render property is expected on the template for component ${component.id}`);
    }
    const container = new FloatingContainer();
    // The empty text marks the position while the function renders nothing.
    render([createElement(RenderedTemplate, { template, data }), ''], container);
    const nodes = [...container.childNodes];
    for (const node of nodes) parent?.appendChild(node);
    return nodes;
  },

  clean(node) {
    for (const container of new Set(FloatingContainer.findInside(node))) render(null, container);
  },
};

renderCallbackEngine.provide(callbackEngine);
