import type { TemplateEngine } from '../kernel/templateEngine.ts';
import { viewOfTemplate } from './compiler.ts';
import { cleanNode, contextFor } from './context.ts';
import { renderCallbackEngine, rendersItself } from './hooks.ts';
import { templateContext } from './templateContext.ts';

/** Shows templates by their expressions, bound to the data and to what stands around the component. */
export const bindingTemplateEngine: TemplateEngine = {
  execute(component, template, data, alias, parent) {
    if (rendersItself(template)) {
      return renderCallbackEngine.current?.execute(component, template, data, alias, parent) ?? [];
    }
    if (!(template instanceof HTMLTemplateElement)) throw new Error(`Invalid template node ${template}`);
    const copy = viewOfTemplate(template).copy();
    copy.bind(templateContext(contextFor(component) ?? {}, template, data, alias));
    const nodes = [...copy.content.childNodes];
    parent?.appendChild(copy.content);
    return nodes;
  },

  clean(node) {
    renderCallbackEngine.current?.clean(node);
    cleanNode(node);
  },
};
