/*
 * Turns a component into a custom element. `customElement` collects the component's static fields
 * in a definition, then registers the tag with a state class and a factory for bridges. Defaults
 * take a separate path: registration stores them by component, and a hook installed when the
 * module loads fills them in whenever a node is created. So they apply in elements as well as
 * where one component renders another directly.
 */
import './templates/callbackEngine.ts';
import { Component, type ComponentChildren, options } from 'preact';
import { BridgedElement, createElementClass } from '../elements/bridgedElement.ts';
import type { ElementState } from '../elements/elementState.ts';
import { getGlobalAttrForProp } from '../elements/globalAttributes.ts';
import { addListenerProperties } from '../elements/listenerProperties.ts';
import { isElementRegistered, registerElement } from '../elements/registry.ts';
import { deepFreeze } from '../kernel/metadata/deepFreeze.ts';
import { VComponentController } from './controller.ts';
import type {
  TranslationBundleMap,
  VComponentClass,
  VComponentDefinition,
  VComponentDescription,
  VComponentMetadata,
} from './definition.ts';
import { patchRender } from './patchRender.ts';
import { VComponentState } from './state.ts';
import { TreeElementBridge } from './treeElementBridge.ts';

const defaults = new WeakMap<object, object>();

/** The renderer doesn't support default properties, so they are added to each node that uses the component. */
function applyDefaults(component: object, values: object): void {
  // The nodes share the same default objects, so a component that changed one would change it for
  // the others. Freezing prevents this.
  deepFreeze(values);
  defaults.set(component, values);
}

/**
 * Another hook may already be set. It's kept and called after the defaults are filled in, so it
 * sees the completed properties.
 */
const { vnode: createNode } = options;

options.vnode = (node) => {
  const values = typeof node.type === 'function' && defaults.get(node.type);
  if (values) {
    for (const [name, value] of Object.entries(values)) {
      // With a default of 5, a missing or undefined value becomes 5, while null, 0 and '' stay.
      if (Reflect.get(node.props, name) === undefined) Reflect.set(node.props, name, value);
    }
  }
  createNode?.(node);
};

/** Registers a component as an element. Other components can still use the component directly. */
export function customElement(tag: string): <Props extends object>(component: VComponentClass<Props>) => void {
  return (component) => {
    // The first component for a tag wins. For a later one, not even the defaults are stored.
    if (!isElementRegistered(tag)) register(define(tag, component));
  };
}

/** Same as `customElement`, but for a function instead of a class. */
export function registerCustomElement<Props extends object>(
  tag: string,
  render: (props: Props) => ComponentChildren,
  displayName: string,
  metadata?: VComponentMetadata,
  defaultProps?: Partial<Props>,
  translationBundleMap?: TranslationBundleMap,
): VComponentClass<Props> {
  class FunctionalComponent extends Component<Props> {
    static override readonly displayName = displayName;

    override render(): ComponentChildren {
      return render(this.props);
    }
  }
  const component = Object.assign(FunctionalComponent, {
    ...(metadata && { metadata }),
    ...(defaultProps && { defaultProps }),
    ...(translationBundleMap && { translationBundleMap }),
  });
  // Has to follow the assignment of the static fields, because `define` reads them immediately.
  customElement(tag)(component);
  return component;
}

function define<Props extends object>(tag: string, component: VComponentClass<Props>): VComponentDefinition<Props> {
  const { translationBundleMap } = component;
  const metadata: VComponentMetadata = addListenerProperties(component.metadata ?? {});
  const observed = metadata.extension?._OBSERVED_GLOBAL_PROPS ?? [];
  const globalProperties = new Map(observed.map((property) => [getGlobalAttrForProp(property), property]));
  return { tag, component, metadata, translationBundleMap, globalProperties };
}

function register<Props extends object>(definition: VComponentDefinition<Props>): void {
  const { tag, component, metadata, globalProperties } = definition;
  if (component.defaultProps) applyDefaults(component, component.defaultProps);
  patchRender(definition);
  const registration = {
    descriptor: { metadata },
    stateClass: stateClassFor(definition),
    // An element marked with `data-kx-jsx` gets no controller, so none renders a component in it.
    // The mark must be there before the bridge is created.
    createBridge: (state: ElementState) =>
      state instanceof VComponentState && !state.Element.hasAttribute('data-kx-jsx')
        ? new VComponentController(state, definition)
        : new TreeElementBridge(state, metadata.properties ?? {}),
    vcomp: true,
  };
  // Comes last, because elements already in the page may be upgraded during this call, and need
  // the defaults and the result of `patchRender`.
  registerElement(tag, registration, createElementClass(metadata, BridgedElement, [...globalProperties.keys()]));
}

/**
 * The registered class is created with nothing but an element, so a subclass for each tag adds the
 * description.
 */
function stateClassFor(description: VComponentDescription): new (element: HTMLElement) => VComponentState {
  return class extends VComponentState {
    constructor(element: HTMLElement) {
      super(element, description);
    }
  };
}
