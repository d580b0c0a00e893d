import { type ComponentChildren, cloneElement, isValidElement, toChildArray, type VNode } from 'preact';

/** What decides for an element into which slot a node goes. */
function describe(node: VNode | string | number): unknown {
  if (typeof node !== 'object') return node;
  const { key, type, props } = node;
  return { key, type: typeof type === 'string' ? type : type.name || String(type), slot: Reflect.get(props, 'slot') };
}

/**
 * Replaces its one element whenever that gets other children. An element of a component takes its content once, when
 * it is created.
 */
export function Remounter({ children }: { readonly children?: ComponentChildren }): VNode {
  const [child, ...others] = toChildArray(children);
  if (!isValidElement(child) || typeof child.type !== 'string' || others.length > 0) {
    throw new Error('The only child of the Remounter must be a custom element node');
  }
  return cloneElement(child, { key: JSON.stringify(toChildArray(child.props.children).map(describe)) });
}
