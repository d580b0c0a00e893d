import type { ComponentChildren } from 'preact';

/** Function that renders data, and is used instead of the markup of a template. */
export type TemplateRenderer = (data: unknown) => ComponentChildren;

const isRenderer = (value: unknown): value is TemplateRenderer => typeof value === 'function';

/** Returns the function that a component has assigned to the template's `render` field. */
export function getRenderer(template: Element): TemplateRenderer | undefined {
  const render: unknown = Reflect.get(template, 'render');
  return isRenderer(render) ? render : undefined;
}

type Follower = (render: TemplateRenderer) => void;

const followers = new WeakMap<Element, Set<Follower>>();

/** Calls `follow` whenever the template gets a new function. Returns a function that ends this. */
export function followRenderer(template: Element, follow: Follower): () => void {
  const others = followers.get(template) ?? watchField(template);
  others.add(follow);
  return () => others.delete(follow);
}

function watchField(template: Element): Set<Follower> {
  const found = new Set<Follower>();
  followers.set(template, found);
  let render = getRenderer(template);
  Object.defineProperty(template, 'render', {
    configurable: true,
    enumerable: true,
    get: () => render,
    set(next: TemplateRenderer) {
      render = next;
      for (const follow of found) follow(next);
    },
  });
  return found;
}
