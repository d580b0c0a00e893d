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
import { comparePropertyValues, getNestedValue } from './propertyValues.ts';
import { withValueAt } from './valueAtPath.ts';

/**
 * Connects a custom element with the component behind it. Applies attributes and properties from the page, creates the
 * component when the element is ready, and reports new values to the page.
 */
export abstract class BaseCustomElementBridge {
  static readonly checkType = checkType;

  readonly element: HTMLElement;

  /** Values that were set before the element was ready for them, in that order. */
  #earlySets: { readonly path: string; readonly value: unknown }[] | undefined;
  #listeners: Map<string, EventListener> | undefined;
  #hasReadAttributes = false;
  #hasRemovedDisabled = false;

  constructor(
    readonly State: ElementState,
    protected readonly properties: PropertiesMetadata,
  ) {
    this.element = State.Element;
  }

  /** Creates the component. Called once, when the bindings of the element are applied. */
  protected abstract CreateComponent(): Promise<void> | void;
  protected abstract ReadProperty(name: string): unknown;
  /** May be called with the current value again, if something inside it has changed. */
  protected abstract WriteProperty(name: string, value: unknown): void;
  /** Calls a method that the element's metadata declares. */
  abstract CallMethod(name: string, parameters: readonly unknown[]): unknown;

  protected InitializeElement(): void {
    this.#readAttributes();
  }

  /** Called when the element returns to the page and already has its component. */
  protected HandleReattached(): void {}

  protected HandleDetached(): void {}

  /** Called when an observed attribute changes, whether or not it belongs to a property. */
  protected HandleAttributeChanged(_attribute: string, _before: string | null, _after: string | null): void {}

  /**
   * Whether to remove the attribute "disabled" after copying it to the property. Browsers would otherwise apply the
   * attribute themselves.
   */
  protected ShouldRemoveDisabled(): boolean {
    return false;
  }

  protected ParseAttributeValue(attribute: string, text: string, metadata: PropertyMetadata): unknown {
    return attributeToPropertyValue(this.element, attribute, text, metadata);
  }

  /** Called with each new value, whether or not a change event follows. */
  protected beforePropertyChangedEvent(_name: string, _change: PropertyChange): void {}

  connected(): void {
    const { State } = this;
    // An enclosing element may move this element after its component is created, but before the element is complete.
    if (State.isPostCreateCallbackOrComplete()) this.HandleReattached();
    if (State.isComplete()) return;
    State.startCreationCycle();
    if (!State.isCreating()) return;
    try {
      this.InitializeElement();
    } catch (error) {
      // Otherwise the page would wait for this element forever.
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
    const wasPropertySet = this.State.dirtyProps.delete(topLevelName(path));
    if (before === after && !wasPropertySet) return;
    if (attribute === 'disabled' && this.#hasRemovedDisabled) {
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
    return getNestedValue(this.ReadProperty(name), path);
  }

  /** Sets a property for the page. If the element isn't ready, stores the value for later. */
  setProperty(path: string, value: unknown): void {
    if (this.SaveEarlyPropertySet(path, value)) return;
    // Must read the attributes first. Otherwise they would overwrite this value when the element enters the page.
    this.#readAttributes();
    this.SetProperty(path, value, 'external');
  }

  /**
   * Sets each property separately, so that an invalid value doesn't affect the others. Throws the errors at the end.
   */
  setProperties(properties: Readonly<Record<string, unknown>>): void {
    forEachThenThrow(Object.entries(properties), ([path, value]) => this.setProperty(path, value));
  }

  /** Stores the value for later if the element isn't ready. Returns whether it was stored. */
  protected SaveEarlyPropertySet(path: string, value: unknown): boolean {
    if (this.State.allowPropertySets() || this.State.isFailed()) return false;
    this.#earlySets ??= [];
    this.#earlySets.push({ path, value });
    return true;
  }

  /** Sets a property immediately. Validates only external values. */
  SetProperty(path: string, newValue: unknown, updatedFrom: UpdatedFrom): void {
    const metadata = getPropertyMetadata(path, this.properties);
    if (!metadata) {
      Reflect.set(this.element, path, newValue);
      return;
    }
    if (metadata._eventListener) {
      this.#setListener(path, newValue);
      return;
    }
    const previousValue = this.getProperty(path);
    if (comparePropertyValues(metadata, newValue, previousValue)) {
      Logger.info(
        () => `${getElementInfo(this.element)}: Ignoring property set for property '${path}' with same value.`,
      );
      return;
    }
    const value = updatedFrom === 'external' ? this.ValidatePropertySet(path, newValue) : newValue;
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

  /** Validates an external value, and returns the value to store. */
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
      for (const [member, memberMetadata] of Object.entries(metadata.properties ?? {})) {
        checkEnumValues(element, `${path}.${member}`, value[member], memberMetadata);
      }
    }
    return checkType(element, path, value, metadata);
  }

  protected FirePropertyChangeEvent(name: string, change: PropertyChange): void {
    this.beforePropertyChangedEvent(name, change);
    // Until the element is complete, only changes by the component fire events. The page knows the values that it sets.
    if (change.updatedFrom === 'external' && !this.State.isComplete()) return;
    this.element.dispatchEvent(new CustomEvent(propertyNameToChangeEventType(name), { detail: change }));
  }

  #setListener(name: string, listener: unknown): void {
    if (!isListener(listener)) {
      throw new KestrixElementError(this.element, `The value of '${name}' must be a function.`);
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
      // Must be set first, or removing the attribute would count as a change by the page.
      this.#hasRemovedDisabled = true;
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
        // The code that set the value can't catch the error any more, and the element works without the value.
        reportError(error);
      }
    }
  }
}

/** Processes all items, even if some fail. Throws the errors at the end. */
export function forEachThenThrow<Item>(items: Iterable<Item>, work: (item: Item) => void): void {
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
