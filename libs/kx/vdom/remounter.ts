import { type ComponentChildren, cloneElement, isValidElement, toChildArray, type VNode } from 'preact';

/** Returns the values by which a change of a child is recognized. */
function describe(node: VNode | string | number): unknown {
  if (typeof node !== 'object') return node;
  const { key, type, props } = node;
  return { key, type: typeof type === 'string' ? type : type.name || String(type), slot: Reflect.get(props, 'slot') };
}

/**
 * Recreates its only child, an element, whenever the element's children change. This is necessary because the element
 * of a component reads its content only once, when it's created.
 */
export function Remounter({ children }: { readonly children?: ComponentChildren }): VNode {
  const [child, ...others] = toChildArray(children);
  if (!isValidElement(child) || typeof child.type !== 'string' || others.length > 0) {
    throw new Error('The only child of the Remounter must be a custom element node');
  }
  return cloneElement(child, { key: JSON.stringify(toChildArray(child.props.children).map(describe)) });
}
