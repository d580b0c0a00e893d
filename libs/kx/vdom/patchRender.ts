import { type Component, type ComponentChildren, isValidElement, type VNode } from 'preact';
import type { VComponentDefinition } from './definition.ts';
import { Root } from './root.ts';
import type { RootProps } from './rootPatch.ts';
import { renderInTree } from './treeElement.ts';

/** The element that a component fills. */
export interface ElementHost {
  componentRenders(component: Component): void;
  patchElement(props: RootProps): void;
}

/** By the properties that the component got from its element. Those that it hands on are not the same object. */
const hosts = new WeakMap<object, ElementHost>();

/** Lets a component know that it fills an element, and is no part of another component's tree. */
export function hostIn<Props extends object>(host: ElementHost, node: VNode<Props>): VNode<Props> {
  hosts.set(node.props, host);
  return node;
}

/** What the component says of its element itself, when it does. */
function readRoot(tag: string, rendered: ComponentChildren): (RootProps & VNode['props']) | undefined {
  if (!isValidElement(rendered) || (rendered.type !== Root && rendered.type !== tag)) return undefined;
  return rendered.ref ? { ...rendered.props, ref: rendered.ref } : rendered.props;
}

/** Has a component bring what it renders to its element, or make such an element in the tree that it is part of. */
export function patchRender<Props extends object>(definition: VComponentDefinition<Props>): void {
  const prototype: Component<Props> = definition.component.prototype;
  const { render } = prototype;
  const outputs = definition.metadata.extension?._READ_ONLY_PROPS ?? [];
  prototype.render = function (this: Component<Props>, props, state, context) {
    for (const name of outputs) Reflect.deleteProperty(this.props, name);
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
