import { type Component, type ComponentChildren, isValidElement, type VNode } from 'preact';
import type { VComponentDefinition } from './definition.ts';
import { Root } from './root.ts';
import type { RootProps } from './rootPatch.ts';
import { renderInTree } from './treeElement.ts';

/** Element whose content a component renders. */
export interface ElementHost {
  componentRenders(component: Component): void;
  patchElement(props: RootProps): void;
}

/**
 * Hosts by the properties object that they gave their component. If the component passes its properties on to another
 * component, that one gets a new object, and so it has no host.
 */
const hosts = new WeakMap<object, ElementHost>();

/** Marks a component as the content of an element, and not as a part of another component's tree. */
export function markAsHosted<Props extends object>(host: ElementHost, node: VNode<Props>): VNode<Props> {
  hosts.set(node.props, host);
  return node;
}

/** Returns the properties that the component sets on its own element, if it sets any. */
function readRoot(tag: string, rendered: ComponentChildren): (RootProps & VNode['props']) | undefined {
  if (!isValidElement(rendered) || (rendered.type !== Root && rendered.type !== tag)) return undefined;
  return rendered.ref ? { ...rendered.props, ref: rendered.ref } : rendered.props;
}

/**
 * Changes how a component renders: it either updates its element or, inside the tree of another component, creates one
 * there.
 */
export function patchRender<Props extends object>(definition: VComponentDefinition<Props>): void {
  const prototype: Component<Props> = definition.component.prototype;
  const { render } = prototype;
  const readOnlyProps = definition.metadata.extension?._READ_ONLY_PROPS ?? [];
  prototype.render = function (this: Component<Props>, props, state, context) {
    for (const name of readOnlyProps) Reflect.deleteProperty(this.props, name);
    const host = hosts.get(this.props);
    host?.componentRenders(this);
    const rendered = render.call(this, props, state, context);
    const root = readRoot(definition.tag, rendered);
    if (!host) return renderInTree(this, definition, root ?? { children: rendered });
    if (!root) return rendered;
    host.patchElement(root);
    return root.children;
  };
}
