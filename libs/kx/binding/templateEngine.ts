/*
 * Implements template rendering on top of compiled views: a template is copied, bound to the
 * component's context extended with the item's data, and returned as nodes that the caller later
 * passes to `clean`. Templates that render themselves go to the callback engine instead.
 */
import type { BindingTemplateEngine } from '../kernel/templateEngine.ts';
import { observable } from '../observable/index.ts';
import { viewOfTemplate } from './compiler.ts';
import { cleanNode, contextFor } from './context.ts';
import { resolveProperties } from './describedElement.ts';
import { renderCallbackEngine, rendersItself } from './hooks.ts';
import { templateContext } from './templateContext.ts';

/** Renders templates with expressions, using the data and the context of the component. */
export const bindingTemplateEngine: BindingTemplateEngine = {
  execute(component, template, data, alias, parent) {
    if (rendersItself(template)) {
      return renderCallbackEngine.current?.execute(component, template, data, alias, parent) ?? [];
    }
    if (!(template instanceof HTMLTemplateElement)) throw new Error(`Invalid template node ${template}`);
    const copy = viewOfTemplate(template).copy();
    // A component without a context still renders, with only the data and its aliases available.
    copy.bind(templateContext(contextFor(component) ?? {}, template, data, alias));
    // Listed before the append below, which moves the nodes out of the fragment and leaves it
    // empty.
    const nodes = [...copy.content.childNodes];
    parent?.appendChild(copy.content);
    return nodes;
  },

  clean(node) {
    // Either engine may have rendered the node, so both get to clean it.
    renderCallbackEngine.current?.clean(node);
    cleanNode(node);
  },

  resolveProperties(component, described, data, alias) {
    const { template } = described;
    const context = templateContext(contextFor(component) ?? {}, template, data, alias);
    return resolveProperties(described, context);
  },

  defineTrackableProperty(target, name, value, onChange) {
    const current = observable(value);
    Object.defineProperty(target, name, {
      configurable: true,
      enumerable: true,
      get: () => current.value,
      set: (next: unknown) => {
        // Assigning the current value again neither updates the observable nor calls `onChange`.
        if (next === current.peek()) return;
        current.value = next;
        onChange?.(next);
      },
    });
  },
};
