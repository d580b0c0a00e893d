import type { ComponentChildren } from 'preact';

/** Function that renders data, and is used instead of the markup of a template. */
export type TemplateRenderer = (data: unknown) => ComponentChildren;

const isRenderer = (value: unknown): value is TemplateRenderer => typeof value === 'function';

/** Returns the function that a component has assigned to the template's `render` field. */
export function getRenderer(template: Element): TemplateRenderer | undefined {
  const render: unknown = Reflect.get(template, 'render');
  return isRenderer(render) ? render : undefined;
}

type RenderListener = (render: TemplateRenderer) => void;

const listenersByTemplate = new WeakMap<Element, Set<RenderListener>>();

/** Calls `listener` whenever the template gets a new function, until the returned function is called. */
export function watchRenderer(template: Element, listener: RenderListener): () => void {
  const listeners = listenersByTemplate.get(template) ?? watchField(template);
  listeners.add(listener);
  return () => listeners.delete(listener);
}

function watchField(template: Element): Set<RenderListener> {
  const listeners = new Set<RenderListener>();
  listenersByTemplate.set(template, listeners);
  let render = getRenderer(template);
  Object.defineProperty(template, 'render', {
    configurable: true,
    enumerable: true,
    get: () => render,
    set(next: TemplateRenderer) {
      render = next;
      for (const listener of listeners) listener(next);
    },
  });
  return listeners;
}
