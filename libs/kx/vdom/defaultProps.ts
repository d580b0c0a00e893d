import { options } from 'preact';
import { deepFreeze } from '../kernel/metadata/deepFreeze.ts';

const defaults = new WeakMap<object, object>();

/** The renderer knows no defaults. They are filled in wherever the component is used, before it is made. */
export function applyDefaults(component: object, values: object): void {
  deepFreeze(values);
  defaults.set(component, values);
}

const { vnode: createNode } = options;

options.vnode = (node) => {
  const values = typeof node.type === 'function' && defaults.get(node.type);
  if (values) {
    for (const [name, value] of Object.entries(values)) {
      if (Reflect.get(node.props, name) === undefined) Reflect.set(node.props, name, value);
    }
  }
  createNode?.(node);
};
