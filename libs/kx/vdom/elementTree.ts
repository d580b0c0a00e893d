import { type ComponentChild, type ContainerNode, createElement, render } from 'preact';
import {
  type EnvironmentOverrides,
  LayerContext,
  type LayerContextValue,
  RootEnvironmentProvider,
} from 'vdom-components';
import { setLogicalParent } from '../kernel/dom/logicalTree.ts';
import { Config } from '../kernel/l10n/config.ts';
import { backButton, layerHost } from './hooks.ts';
import type { VComponentState } from './state.ts';

/**
 * Gives the renderer access to an element's content. The element's own methods refuse to move what the application put
 * there, so this class calls the browser's.
 */
class ElementContainer implements ContainerNode {
  readonly nodeType = Node.ELEMENT_NODE;

  constructor(private readonly element: Element) {}

  get parentNode(): ContainerNode | null {
    return this.element.parentNode;
  }

  get firstChild(): ContainerNode | null {
    return this.element.firstChild;
  }

  get childNodes(): ArrayLike<ContainerNode> {
    return this.element.childNodes;
  }

  insertBefore(node: Node, before: Node | null): Node {
    return Node.prototype.insertBefore.call(this.element, node, before);
  }

  appendChild(node: Node): Node {
    return Node.prototype.appendChild.call(this.element, node);
  }

  removeChild(node: Node): Node {
    return Node.prototype.removeChild.call(this.element, node);
  }
}

/** Content that a component renders in its element, with the context that all components of a page share. */
export class ElementTree {
  readonly #container: ElementContainer;
  readonly #environment: EnvironmentOverrides;
  readonly #layers: LayerContextValue;

  constructor(state: VComponentState) {
    const { Element: element } = state;
    this.#container = new ElementContainer(element);
    this.#environment = { user: { locale: Config.getLocale() }, translations: state.getTranslationBundleMap() };
    this.#layers = {
      getHost: () => layerHost.current(element),
      linkLayer: (layer) => {
        setLogicalParent(layer, element);
        return () => setLogicalParent(layer, null);
      },
      registerBackHandler: (leave) => backButton.current(leave),
    };
  }

  render(component: ComponentChild): void {
    const withEnvironment = createElement(RootEnvironmentProvider, { environment: this.#environment }, component);
    render(createElement(LayerContext.Provider, { value: this.#layers }, withEnvironment), this.#container);
  }

  /** Unmounts the component. */
  clear(): void {
    render(null, this.#container);
  }
}
