/*
 * Runs custom elements whose property values live in the bridge, while an instance of the class in
 * `_CONSTRUCTOR` draws them. A change is first offered to the instance's `handlePropertyChanged`,
 * and `updateDOM` runs unless that returns true. The instance works on the same values through
 * `props`, which is built on the bridge itself. Before CreateComponent there is no instance, so
 * values can be stored but nothing is drawn.
 */
import { pendingSubtree } from '../../composite/hooks.ts';
import { makeProperties, type OwnProperties } from '../../composite/properties.ts';
import { BaseCustomElementBridge } from '../../elements/bridge.ts';
import { BridgedElement } from '../../elements/bridgedElement.ts';
import type { ElementState } from '../../elements/elementState.ts';
import type { PropertiesMetadata } from '../../elements/metadata.ts';
import type { PropertyChange } from '../../elements/propertyChange.ts';
import { getElementBridge } from '../../elements/registry.ts';
import { getUniqueId } from '../../elements/uniqueId.ts';
import { DefaultsUtils } from '../../kernel/metadata/componentDefaults.ts';
import { getDefaultValue } from '../../kernel/metadata/defaultValues.ts';
import { isPlainRecord } from '../../kernel/plainRecord.ts';
import { relocatingSlots } from '../slotRelocation.ts';
import type { DefinitionElementMetadata } from './metadata.ts';

/** Passed to the instance behind an element. */
export interface DefinitionContext<Properties extends object = object> {
  readonly element: HTMLElement;
  /** Properties of the element. Changes made by the instance are reported to the page as internal. */
  readonly props: Properties;
  /** Unique id of this element. */
  readonly unique: string;
  /** The element's own id. If it has none, same as `unique`. */
  readonly uniqueId: string;
}

/** Renders an element. Also implements the methods that the metadata declares. */
export interface DefinitionInstance {
  /**
   * Called right after the constructor, before the first `updateDOM`.
   */
  createDOM?(): void;
  /**
   * Runs again on every refresh, so it must cope with content that it has drawn before.
   */
  updateDOM?(): void;
  /** Returns true if it has handled the change, and the element doesn't need to be redrawn. */
  handlePropertyChanged?(path: string, value: unknown): boolean;
}

/**
 * With `never` as the type of the properties, classes that expect any specific type of `props` can
 * be assigned here.
 */
export type DefinitionClass = new (context: DefinitionContext<never>) => DefinitionInstance;

/** Shared by all elements of one tag. */
export interface DefinitionElementDefinition {
  readonly metadata: DefinitionElementMetadata;
  readonly properties: PropertiesMetadata;
  readonly accessors: object;
}

/** Stores the properties of an element, and lets an instance of a class render them. */
export class DefinitionElementBridge extends BaseCustomElementBridge implements OwnProperties {
  readonly #definition: DefinitionElementDefinition;
  readonly #values = new Map<string, unknown>();
  /**
   * Stays undefined for good if the metadata has no `_CONSTRUCTOR`.
   */
  #instance: DefinitionInstance | undefined;

  constructor(state: ElementState, definition: DefinitionElementDefinition) {
    super(state, definition.properties);
    this.#definition = definition;
  }

  refresh(): void {
    relocatingSlots(() => this.#instance?.updateDOM?.());
  }

  followProperty(path: string): unknown {
    return this.getProperty(path);
  }

  setOwnProperty(path: string, value: unknown): void {
    this.SetProperty(path, value, 'internal');
  }

  override CallMethod(name: string, parameters: readonly unknown[]): unknown {
    // A method of the instance takes precedence over the fallbacks below, even for "refresh".
    // Before the instance exists, only the fallbacks apply.
    const method: unknown = this.#instance && Reflect.get(this.#instance, name);
    if (typeof method === 'function') return method.apply(this.#instance, parameters);
    if (name === 'refresh') this.refresh();
    // A locator such as `{ subId: 'x' }` asks for a named part and gives null. Without a `subId`,
    // or without a locator, the element itself is meant.
    if (name === 'getNodeBySubId') return isPlainRecord(parameters[0]) && parameters[0].subId ? null : this.element;
    // By default, elements have no named parts.
    return name === 'getSubIdByNode' ? null : undefined;
  }

  protected override ShouldRemoveDisabled(): boolean {
    return this.#definition.metadata.extension?._SHOULD_REMOVE_DISABLED ?? false;
  }

  protected override ReadProperty(name: string): unknown {
    let value = this.#values.get(name);
    // A stored undefined counts as unset, so the default returns on the next read, whereas null is
    // kept. Storing the default means that later reads get the same object, not a fresh one.
    if (value === undefined) {
      value = this.#defaultOf(name);
      this.#values.set(name, value);
    }
    return value;
  }

  protected override WriteProperty(name: string, value: unknown): void {
    this.#values.set(name, value);
  }

  protected override InitializeElement(): void {
    // Comes before the call to super, so that a creation started there can't remove the mark
    // before it is set.
    if (this.#definition.metadata.extension?._CONTROLS_SUBTREE_HIDDEN) {
      pendingSubtree.current.markPendingSubtreeHidden(this.element);
    }
    super.InitializeElement();
  }

  protected override CreateComponent(): void {
    const { element } = this;
    const { accessors, metadata } = this.#definition;
    const { _CONSTRUCTOR } = metadata.extension ?? {};
    // Must precede the return below, or elements without a class would stay marked as hidden.
    pendingSubtree.current.unmarkPendingSubtreeHidden(element);
    if (!_CONSTRUCTOR) return;
    const unique = getUniqueId();
    const props = makeProperties<never>(accessors, this);
    // The id is read once, so `uniqueId` doesn't follow later changes. An empty id also falls back
    // to `unique`. While the constructor runs, `#instance` is still unset, so properties written
    // there cause no drawing.
    this.#instance = new _CONSTRUCTOR({ element, props, unique, uniqueId: element.id || unique });
    this.#instance.createDOM?.();
    this.refresh();
  }

  protected override beforePropertyChangedEvent(name: string, { subproperty, value }: PropertyChange): void {
    // For a change inside a nested value, the instance gets the path and value of that part, not
    // the whole property.
    const { path, value: changed } = subproperty ?? { path: name, value };
    // Only an exact true prevents the redraw. A missing method, or one that returns nothing, leads
    // to a refresh.
    if (this.#instance?.handlePropertyChanged?.(path, changed) !== true) this.refresh();
  }

  #defaultOf(name: string): unknown {
    const { metadata } = this.#definition;
    const { _CONSTRUCTOR } = metadata.extension ?? {};
    // With a class, the defaults are looked up for the class and its metadata together. Without
    // one, the property's own metadata decides.
    if (_CONSTRUCTOR) return DefaultsUtils.getDefaults(_CONSTRUCTOR, metadata, true)[name];
    return getDefaultValue(this.properties[name] ?? {});
  }
}

export class DefinitionElement extends BridgedElement {
  refresh(): void {
    // Does nothing if the element has no bridge of this kind.
    const bridge = getElementBridge(this);
    if (bridge instanceof DefinitionElementBridge) bridge.refresh();
  }
}
