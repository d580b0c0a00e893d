import { Logger } from '../kernel/logger.ts';
import { isPlainRecord } from '../kernel/plainRecord.ts';
import {
  attributeToPropertyName,
  eventListenerPropertyToEventType,
  propertyNameToChangeEventType,
  topLevelName,
} from './attributeNames.ts';
import { checkType } from './checkType.ts';
import { attributeToPropertyValue } from './coercion.ts';
import { getElementInfo, KestrixElementError } from './elementError.ts';
import type { ElementState } from './elementState.ts';
import { isExpression } from './expressionInfo.ts';
import type { PropertiesMetadata, PropertyMetadata } from './metadata.ts';
import type { PropertyChange, UpdatedFrom } from './propertyChange.ts';
import { checkEnumValues, getPropertyMetadata, isDeclared } from './propertyMetadata.ts';
import { comparePropertyValues, valueInside } from './propertyValues.ts';
import { withValueAt } from './valueAtPath.ts';

/**
 * Stands between one custom element and the component behind it: takes attributes and properties from the page, has the
 * component made when its time has come, and tells the page of new values.
 */
export abstract class BaseCustomElementBridge {
  static readonly checkType = checkType;

  readonly element: HTMLElement;

  /** Property sets that came before the element could take them, in their order. */
  #earlySets: { readonly path: string; readonly value: unknown }[] | undefined;
  #listeners: Map<string, EventListener> | undefined;
  #hasReadAttributes = false;
  #tookOverDisabled = false;

  constructor(
    readonly State: ElementState,
    protected readonly properties: PropertiesMetadata,
  ) {
    this.element = State.Element;
  }

  /** Makes the component: once, when the bindings of the element are applied. */
  protected abstract CreateComponent(): Promise<void> | void;
  protected abstract ReadProperty(name: string): unknown;
  /** Also gets the value that it has when something inside it changed. */
  protected abstract WriteProperty(name: string, value: unknown): void;
  /** Runs a method that the metadata of the element declares. */
  abstract CallMethod(name: string, parameters: readonly unknown[]): unknown;

  protected InitializeElement(): void {
    this.#readAttributes();
  }

  /** The element came back into the page, and has its component. */
  protected HandleReattached(): void {}

  protected HandleDetached(): void {}

  /** Called for every observed attribute that got a new text, whether or not it belongs to a property. */
  protected HandleAttributeChanged(_attribute: string, _before: string | null, _after: string | null): void {}

  /** Whether a property takes over the attribute "disabled", to which browsers give an effect of their own. */
  protected ShouldRemoveDisabled(): boolean {
    return false;
  }

  protected ParseAttributeValue(attribute: string, text: string, metadata: PropertyMetadata): unknown {
    return attributeToPropertyValue(this.element, attribute, text, metadata);
  }

  /** Called with a new value before the page gets it, and also when the page doesn't. */
  protected beforePropertyChangedEvent(_name: string, _change: PropertyChange): void {}

  connected(): void {
    const { State } = this;
    // An element around it may move it between the making of its component and the end of its creation.
    if (State.isPostCreateCallbackOrComplete()) this.HandleReattached();
    if (State.isComplete()) return;
    State.startCreationCycle();
    if (!State.isCreating()) return;
    try {
      this.InitializeElement();
    } catch (error) {
      // Otherwise the page would wait for this element for ever.
      State.abandonCreationCycle();
      throw error;
    }
    State.setBindingProviderCallback(() => this.#playBackEarlySets());
    State.setCreateCallback(() => {
      State.getSlotMap(true);
      return this.CreateComponent();
    });
  }

  disconnected(): void {
    this.State.pauseCreationCycle();
    this.HandleDetached();
  }

  attributeChanged(attribute: string, before: string | null, after: string | null): void {
    const path = attributeToPropertyName(attribute);
    const wasSetSince = this.State.dirtyProps.delete(topLevelName(path));
    if (before === after && !wasSetSince) return;
    if (attribute === 'disabled' && this.#tookOverDisabled) {
      if (after !== null) this.#refuseDisabled();
      return;
    }
    if (!this.State.canHandleAttributes()) return;
    const detail = { attribute, value: after ?? undefined, previousValue: before ?? undefined };
    this.element.dispatchEvent(new CustomEvent('attribute-changed', { detail }));
    if (isExpression(after)) return;
    const metadata = getPropertyMetadata(path, this.properties);
    if (metadata) {
      this.setProperty(path, after === null ? undefined : this.ParseAttributeValue(attribute, after, metadata));
    }
    this.HandleAttributeChanged(attribute, before, after);
  }

  getProperty(path: string): unknown {
    const name = topLevelName(path);
    const metadata = getPropertyMetadata(name, this.properties);
    if (!metadata) return Reflect.get(this.element, path);
    if (metadata._eventListener) return this.#listeners?.get(name);
    return valueInside(this.ReadProperty(name), path);
  }

  /** Sets a property from outside, as soon as the element can take it. */
  setProperty(path: string, value: unknown): void {
    if (this.SaveEarlyPropertySet(path, value)) return;
    // An element can be bound before it comes into the page, and its markup must not undo what is set then.
    this.#readAttributes();
    this.SetProperty(path, value, 'external');
  }

  /** Sets each value on its own, so that one of a wrong type keeps no other out. What failed is thrown at the end. */
  setProperties(properties: Readonly<Record<string, unknown>>): void {
    settleEach(Object.entries(properties), ([path, value]) => this.setProperty(path, value));
  }

  /** Keeps the value for later and says so, while the element can't take it. */
  protected SaveEarlyPropertySet(path: string, value: unknown): boolean {
    if (this.State.allowPropertySets() || this.State.isFailed()) return false;
    this.#earlySets ??= [];
    this.#earlySets.push({ path, value });
    return true;
  }

  /** Sets a property now. Only what comes from outside is checked. */
  SetProperty(path: string, given: unknown, updatedFrom: UpdatedFrom): void {
    const metadata = getPropertyMetadata(path, this.properties);
    if (!metadata) {
      Reflect.set(this.element, path, given);
      return;
    }
    if (metadata._eventListener) {
      this.#setListener(path, given);
      return;
    }
    const previousValue = this.getProperty(path);
    if (comparePropertyValues(metadata, given, previousValue)) {
      Logger.info(
        () => `${getElementInfo(this.element)}: Ignoring property set for property '${path}' with same value.`,
      );
      return;
    }
    const value = updatedFrom === 'external' ? this.ValidatePropertySet(path, given) : given;
    const name = topLevelName(path);
    if (name === path) {
      this.WriteProperty(name, value);
      this.FirePropertyChangeEvent(name, { value, previousValue, updatedFrom });
    } else {
      const before = this.ReadProperty(name);
      const after = withValueAt(before, path.split('.').slice(1), value);
      this.WriteProperty(name, after);
      const subproperty = { path, value, previousValue };
      this.FirePropertyChangeEvent(name, { subproperty, value: after, previousValue: before, updatedFrom });
    }
    this.State.dirtyProps.add(name);
  }

  /** The value to store for one that comes from outside. */
  protected ValidatePropertySet(path: string, value: unknown): unknown {
    const { element } = this;
    const metadata = getPropertyMetadata(path, this.properties);
    if (!metadata) {
      Logger.warn(`${getElementInfo(element)}: Ignoring property set for undefined property '${path}'.`);
      return undefined;
    }
    const name = topLevelName(path);
    if (this.properties[name]?.readOnly) {
      throw new KestrixElementError(element, `Read-only property '${path}' cannot be set.`);
    }
    if (name !== path && !isDeclared(path, this.properties)) return value;
    checkEnumValues(element, path, value, metadata);
    if (metadata.extension?._CHECK_MEMBERS && isPlainRecord(value)) {
      for (const [member, own] of Object.entries(metadata.properties ?? {})) {
        checkEnumValues(element, `${path}.${member}`, value[member], own);
      }
    }
    return checkType(element, path, value, metadata);
  }

  protected FirePropertyChangeEvent(name: string, change: PropertyChange): void {
    this.beforePropertyChangedEvent(name, change);
    // While an element is being created, the page knows what it set; only the component has news.
    if (change.updatedFrom === 'external' && !this.State.isComplete()) return;
    this.element.dispatchEvent(new CustomEvent(propertyNameToChangeEventType(name), { detail: change }));
  }

  #setListener(name: string, listener: unknown): void {
    if (!isListener(listener)) {
      throw new KestrixElementError(this.element, `The value of '${name}' has to be a function.`);
    }
    this.#listeners ??= new Map();
    const type = eventListenerPropertyToEventType(name);
    const before = this.#listeners.get(name);
    if (before) this.element.removeEventListener(type, before);
    if (listener) {
      this.#listeners.set(name, listener);
      this.element.addEventListener(type, listener);
    } else {
      this.#listeners.delete(name);
    }
  }

  #readAttributes(): void {
    if (this.#hasReadAttributes) return;
    this.#hasReadAttributes = true;
    try {
      for (const attribute of this.element.getAttributeNames()) this.#initProperty(attribute);
    } catch (error) {
      this.State.abandonCreationCycle();
      throw error;
    }
  }

  #initProperty(attribute: string): void {
    const text = this.element.getAttribute(attribute);
    if (text === null || isExpression(text)) return;
    const path = attributeToPropertyName(attribute);
    const metadata = getPropertyMetadata(path, this.properties);
    if (!metadata || metadata.readOnly) return;
    this.SetProperty(path, this.ParseAttributeValue(attribute, text, metadata), 'external');
    if (attribute === 'disabled' && this.ShouldRemoveDisabled()) {
      // First, or its removal would count as a change by the page.
      this.#tookOverDisabled = true;
      this.element.removeAttribute(attribute);
    }
  }

  #refuseDisabled(): void {
    Logger.warn(
      "Ignoring 'disabled' attribute change after component initialization. Use element property setter instead.",
    );
    this.element.removeAttribute('disabled');
  }

  #playBackEarlySets(): void {
    const sets = this.#earlySets ?? [];
    this.#earlySets = undefined;
    for (const { path, value } of sets) {
      try {
        this.setProperty(path, value);
      } catch (error) {
        // The code that set it can no longer be told, and the element can do without.
        reportError(error);
      }
    }
  }
}

/** Does something with every item, and throws only then what failed on the way. */
export function settleEach<Item>(items: Iterable<Item>, work: (item: Item) => void): void {
  const errors: unknown[] = [];
  for (const item of items) {
    try {
      work(item);
    } catch (error) {
      errors.push(error);
    }
  }
  if (errors.length > 1) throw new AggregateError(errors, errors.map(String).join('\n'));
  if (errors.length > 0) throw errors[0];
}

function isListener(value: unknown): value is EventListener | null | undefined {
  return typeof value === 'function' || value === null || value === undefined;
}
