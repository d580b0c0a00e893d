import { createElement, render } from 'preact';
import { renderCallbackEngine } from '../../binding/hooks.ts';
import type { TemplateEngine } from '../../kernel/templateEngine.ts';
import { FloatingContainer } from './floatingContainer.ts';
import { getRenderer } from './renderCallback.ts';
import { RenderedTemplate } from './renderedTemplate.ts';

/** Lets components that know nothing of the virtual DOM show templates that have a function to render them. */
const callbackEngine: TemplateEngine = {
  execute(component, template, data, _alias, parent) {
    if (!getRenderer(template)) {
      throw new Error(`The render property is expected on the template for component ${component.id}`);
    }
    const container = new FloatingContainer();
    // The text keeps the place while the function shows nothing.
    render([createElement(RenderedTemplate, { template, data }), ''], container);
    const nodes = [...container.childNodes];
    for (const node of nodes) parent?.appendChild(node);
    return nodes;
  },

  clean(node) {
    for (const container of new Set(FloatingContainer.findInside(node))) render(null, container);
  },
};

renderCallbackEngine.fill(callbackEngine);
