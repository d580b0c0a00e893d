import { attributeToPropertyName, propertyNameToChangeEventType, topLevelName } from '../elements/attributeNames.ts';
import { isExpression } from '../elements/expressionInfo.ts';
import { getPropertyValue } from '../elements/propertyValues.ts';
import { getElementState } from '../elements/registry.ts';
import { Logger } from '../kernel/logger.ts';
import { failures, untracked, unwrap, Watcher } from '../observable/index.ts';
import type { Binding } from './bindingSite.ts';
import { ChangeTracker, getGlobalChangeQueue, type PropertyChanges } from './changeQueue.ts';
import { type ComponentPlan, type PropertyPlan, providedIn } from './componentPlan.ts';
import { type BindingContext, evaluatorOf, writerOf } from './expression/index.ts';
import { callListener, isFunction } from './listeners.ts';
import type { ElementProvidedValues } from './providedValues.ts';
import { DataBindingProvider } from './provider.ts';
import { writeExpression } from './writeExpression.ts';

/** An element whose properties are set by name. */
export interface Component extends Element {
  setProperty(path: string, value: unknown): void;
  setProperties(values: PropertyChanges): void;
}

const emptyList: readonly never[] = [];

/** Elements and view models each get their own copy of an array, since either may change it. */
const copyOf = (value: unknown) => (Array.isArray(value) ? [...value] : value);

/** Sets the properties of an element to values of the view model, and writes the element's own changes back. */
export class WritebackSetter implements Binding, EventListenerObject {
  // The following fields are created on demand: a page contains thousands of these objects, and most don't need them.
  #watchers: Map<string, PropertyWatcher> | undefined;
  /** Properties whose changes are written back to the view model, by the type of their change event. */
  #writtenBack: Map<string, PropertyPlan[]> | undefined;
  #listenedTypes: Set<string> | undefined;
  /** Names of the properties being set by this object. Change events for them are ignored. */
  #propertiesBeingSet: readonly string[] = emptyList;
  #tracker: ChangeTracker | undefined;
  /**
   * Last values delivered to two-way properties, by path. Some elements report them late, when a newer value may exist.
   */
  #delivered: Map<string, unknown> | undefined;

  constructor(
    readonly target: Component,
    readonly context: BindingContext,
    private readonly provided: ElementProvidedValues | undefined,
    private readonly consuming: ComponentPlan['consuming'],
  ) {
    if (consuming.size > 0) this.#listen('attribute-changed');
  }

  /**
   * Follows the expression of a property from now on. Sets its first value immediately, or with the next batch if
   * `isFirstImmediate` is false.
   */
  setupPropertyBinding(plan: PropertyPlan, isFirstImmediate = true): void {
    this.#listen('attribute-changed');
    if (plan.consumed !== undefined && !(plan.consumed in providedIn(this.context))) return;
    if (!plan.metadata.readOnly) {
      const watcher = new PropertyWatcher(this, plan, isFirstImmediate);
      if (watcher.start()) {
        this.#watchers ??= new Map();
        this.#watchers.set(plan.path, watcher);
      }
    }
    if (!plan.target) return;
    const type = propertyNameToChangeEventType(plan.topLevel);
    this.#listen(type);
    this.#writtenBack ??= new Map();
    const plansOfType = this.#writtenBack.get(type);
    if (plansOfType) plansOfType.push(plan);
    else this.#writtenBack.set(type, [plan]);
  }

  /** Provides the value of this property to inner elements, including changes made by the element itself. */
  provideProperty(name: string): void {
    this.#listen(propertyNameToChangeEventType(name));
  }

  handleEvent(event: Event): void {
    if (!(event instanceof CustomEvent)) return;
    if (event.type === 'attribute-changed') {
      this.#attributeChanged(event.detail);
      return;
    }
    const name = event.type.slice(0, -'Changed'.length);
    const { value, updatedFrom } = event.detail;
    this.provided?.set(name, value);
    if (this.#propertiesBeingSet.includes(name)) return;
    for (const plan of this.#writtenBack?.get(event.type) ?? []) {
      const { path } = plan;
      const newValue = path === name ? value : getPropertyValue(value, path.slice(name.length + 1));
      if (updatedFrom === 'external' && this.#delivered?.has(path) && this.#delivered.get(path) === newValue) continue;
      this.#delivered?.delete(path);
      // Drop a value that is still queued for the element, because the element's own change is newer.
      this.#tracker?.dropChange(path);
      this.#writeBack(plan, newValue);
    }
  }

  dispose(): void {
    for (const watcher of this.#watchers?.values() ?? emptyList) watcher.dispose();
    for (const type of this.#listenedTypes ?? emptyList) this.target.removeEventListener(type, this);
    this.#tracker?.dispose();
    DataBindingProvider.getInstance().__NotifyBindingsDisposed(this.target);
  }

  /** Sets the value immediately, or queues it, so that the element gets it together with others. */
  deliver({ path, topLevel, metadata }: PropertyPlan, newValue: unknown, isImmediate: boolean): void {
    const { context } = this;
    const value =
      metadata._eventListener && isFunction(newValue)
        ? (event: Event) => callListener(newValue, event, context)
        : copyOf(newValue);
    if (isImmediate) {
      this.#set([topLevel], () => this.target.setProperty(path, value));
      this.provided?.set(path, value);
    } else {
      this.#tracker ??= new ChangeTracker((changes) => this.#apply(changes), getGlobalChangeQueue());
      this.#tracker.addChange(path, value);
    }
  }

  #apply(changes: PropertyChanges): void {
    this.#set(Object.keys(changes).map(topLevelName), () => this.target.setProperties(changes));
    if (this.#writtenBack) this.#delivered ??= new Map();
    for (const [path, value] of Object.entries(changes)) {
      this.provided?.set(path, value);
      this.#delivered?.set(path, value);
    }
  }

  #set(names: readonly string[], set: () => void): void {
    const outerProperties = this.#propertiesBeingSet;
    this.#propertiesBeingSet = names;
    try {
      set();
    } catch (error) {
      getElementState(this.target)?.rejectBindingProvider(error);
      failures.report(error);
    } finally {
      this.#propertiesBeingSet = outerProperties;
    }
  }

  #listen(type: string): void {
    this.#listenedTypes ??= new Set();
    if (this.#listenedTypes.has(type)) return;
    this.#listenedTypes.add(type);
    this.target.addEventListener(type, this);
  }

  /**
   * Ends the binding of a property when its attribute gets a plain value or is removed. Ignores expressions in the new
   * text, which may come from an untrusted source.
   */
  #attributeChanged({ attribute, value }: { attribute: string; value?: string }): void {
    if (isExpression(value)) return;
    const path = attributeToPropertyName(attribute);
    this.#watchers?.get(path)?.dispose();
    this.#watchers?.delete(path);
    const plans = this.#writtenBack?.get(propertyNameToChangeEventType(topLevelName(path)));
    const index = plans?.findIndex((plan) => plan.path === path) ?? -1;
    if (index >= 0) plans?.splice(index, 1);
    const consumed = value === undefined && this.consuming.get(path);
    // The element is about to clear the property, so the provided value has to be set after that.
    if (consumed) this.setupPropertyBinding(consumed, false);
  }

  #writeBack({ path, target = '' }: PropertyPlan, value: unknown): void {
    const expression = { evaluate: evaluatorOf(target), write: writerOf(target) };
    const reason = untracked(() => writeExpression(expression, this.context, this.target, copyOf(value)));
    if (reason) {
      const message = "The expression '%s' for property '%s' was not updated because %s.";
      Logger.info(message, target, path, reason);
    }
  }
}

class PropertyWatcher extends Watcher {
  constructor(
    private readonly setter: WritebackSetter,
    private readonly plan: PropertyPlan,
    private isImmediate: boolean,
  ) {
    super();
  }

  protected override run(): void {
    const { setter, plan, isImmediate } = this;
    this.isImmediate = false;
    try {
      const value = unwrap(plan.evaluate(setter.context, setter.target));
      this.endReading();
      setter.deliver(plan, value, isImmediate);
    } catch (error) {
      failures.report(error);
    }
  }
}
