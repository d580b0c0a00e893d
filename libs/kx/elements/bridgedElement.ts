import type { BaseCustomElementBridge } from './bridge.ts';
import { getClassSet } from './classSet.ts';
import { KestrixElementError } from './elementError.ts';
import type { ElementMetadata } from './metadata.ts';
import { getFlattenedAttributes } from './propertyMetadata.ts';
import { getElementBridge, getElementState, hasElementBridge } from './registry.ts';
import { canRelocateNode, findNextSibling } from './slotGuard.ts';

/** Base class of all elements with a bridge. Each tag has its own subclass. */
export class BridgedElement extends HTMLElement {
  connectedCallback(): void {
    bridgeOf(this).connected();
  }

  disconnectedCallback(): void {
    bridgeOf(this).disconnected();
  }

  attributeChangedCallback(attribute: string, before: string | null, after: string | null): void {
    // An element reads all its attributes when it enters the page, so earlier changes can be ignored. Creating a bridge
    // for them would slow down lists, which clone many elements.
    if (hasElementBridge(this)) bridgeOf(this).attributeChanged(attribute, before, after);
  }

  getProperty(path: string): unknown {
    return bridgeOf(this).getProperty(path);
  }

  setProperty(path: string, value: unknown): void {
    bridgeOf(this).setProperty(path, value);
  }

  setProperties(properties: Readonly<Record<string, unknown>>): void {
    bridgeOf(this).setProperties(properties);
  }

  set(path: string, value: unknown): void {
    this.setProperty(path, value);
  }

  unset(path: string): void {
    this.setProperty(path, undefined);
  }

  override get className(): string {
    return super.className;
  }

  /** Same as the attribute. Virtual-DOM renderers set this property. */
  override set className(value: string) {
    this.setAttribute('class', value);
  }

  override appendChild<T extends Node>(node: T): T {
    return canRelocateNode(this, node) ? super.appendChild(node) : node;
  }

  override insertBefore<T extends Node>(node: T, before: Node | null): T {
    return canRelocateNode(this, node) ? super.insertBefore(node, findNextSibling(this, before)) : node;
  }

  override moveBefore(node: Element | CharacterData, before: Node | null): void {
    if (!canRelocateNode(this, node)) return;
    // Must exist even in browsers without this method, because renderers check whether an element has it.
    const nextSibling = findNextSibling(this, before);
    if ('moveBefore' in HTMLElement.prototype) super.moveBefore(node, nextSibling);
    else super.insertBefore(node, nextSibling);
  }

  /** For "class", replaces only the classes that the page has set, and keeps those that the component has added. */
  override setAttribute(name: string, value: string): void {
    if (name === 'class') getElementState(this)?.setOuterClasses(getClassSet(value));
    else super.setAttribute(name, value);
  }

  override removeAttribute(name: string): void {
    if (name === 'class') this.setAttribute(name, '');
    // The attribute isn't on this element, so the browser doesn't report its removal.
    else if (this.#hasMovedAttribute(name)) this.attributeChangedCallback(name, '', null);
    else super.removeAttribute(name);
  }

  /** Whether the attribute is now on an inner element. */
  #hasMovedAttribute(name: string): boolean {
    // An element without a bridge hasn't moved any attributes. This includes elements in a view that is being compiled.
    if (this.hasAttribute(name) || !hasElementBridge(this)) return false;
    return getElementState(this)?.IsTransferAttribute(name) ?? false;
  }
}

function bridgeOf(element: HTMLElement): BaseCustomElementBridge {
  const bridge = getElementBridge(element);
  if (!bridge) throw new KestrixElementError(element, 'The tag is registered without a bridge.');
  return bridge;
}

/** Creates the class for the elements of a tag, with an accessor for each property and the methods in the metadata. */
export function createElementClass(
  metadata: ElementMetadata,
  base: typeof BridgedElement = BridgedElement,
  moreAttributes: readonly string[] = [],
): typeof BridgedElement {
  const properties = metadata.properties ?? {};
  const elementClass = class extends base {
    static get observedAttributes(): readonly string[] {
      return [...getFlattenedAttributes(properties), ...moreAttributes];
    }
  };
  for (const name of Object.keys(properties)) {
    Object.defineProperty(elementClass.prototype, name, {
      configurable: true,
      enumerable: true,
      get(this: BridgedElement) {
        return this.getProperty(name);
      },
      set(this: BridgedElement, value: unknown) {
        this.setProperty(name, value);
      },
    });
  }
  for (const [name, { internalName = name }] of Object.entries(metadata.methods ?? {})) {
    Object.defineProperty(elementClass.prototype, name, {
      configurable: true,
      value(this: BridgedElement, ...parameters: readonly unknown[]) {
        return bridgeOf(this).CallMethod(internalName, parameters);
      },
    });
  }
  return elementClass;
}
