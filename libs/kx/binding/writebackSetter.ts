import { attributeToPropertyName, propertyNameToChangeEventType, topLevelName } from '../elements/attributeNames.ts';
import { isExpression } from '../elements/expressionInfo.ts';
import { getPropertyValue } from '../elements/propertyValues.ts';
import { getElementState } from '../elements/registry.ts';
import { Logger } from '../kernel/logger.ts';
import { failures, untracked, unwrap, Watcher } from '../observable/index.ts';
import { ChangeTracker, getGlobalChangeQueue, type PropertyChanges } from './changeQueue.ts';
import { type ComponentPlan, type PropertyPlan, providedIn } from './componentPlan.ts';
import { type BindingContext, evaluatorOf, writerOf } from './expression/index.ts';
import { callListener, isFunction } from './listeners.ts';
import type { Binding } from './place.ts';
import type { ElementProvidedValues } from './providedValues.ts';
import { DataBindingProvider } from './provider.ts';
import { writeExpression } from './writeExpression.ts';

/** An element whose properties are set by name. */
export interface Component extends Element {
  setProperty(path: string, value: unknown): void;
  setProperties(values: PropertyChanges): void;
}

const nothing: readonly never[] = [];

/** An element and a view model never share an array, since each may change its own. */
const copyOf = (value: unknown) => (Array.isArray(value) ? [...value] : value);

/** Carries values of the view model into the properties of one element, and the element's own changes back. */
export class WritebackSetter implements Binding, EventListenerObject {
  // A page holds thousands of these, most of which need none of the following.
  #watchers: Map<string, PropertyWatcher> | undefined;
  /** Properties that take the element's own changes back to the view model, by the event that tells of them. */
  #writtenBack: Map<string, PropertyPlan[]> | undefined;
  #types: Set<string> | undefined;
  /** Names of what is being set from here. The events that follow are only an echo. */
  #setting: readonly string[] = nothing;
  #tracker: ChangeTracker | undefined;
  /** By path, what two-way properties got and still have. Some elements tell of it later, when there may be news. */
  #delivered: Map<string, unknown> | undefined;

  constructor(
    readonly target: Component,
    readonly context: BindingContext,
    private readonly provided: ElementProvidedValues | undefined,
    private readonly consuming: ComponentPlan['consuming'],
  ) {
    if (consuming.size > 0) this.#listen('attribute-changed');
  }

  /** Follows the expression of one property from now on. Its first value is there at once, unless it has to wait too. */
  setupPropertyBinding(plan: PropertyPlan, isFirstAtOnce = true): void {
    this.#listen('attribute-changed');
    if (plan.consumed !== undefined && !(plan.consumed in providedIn(this.context))) return;
    if (!plan.metadata.readOnly) {
      const watcher = new PropertyWatcher(this, plan, isFirstAtOnce);
      if (watcher.start()) {
        this.#watchers ??= new Map();
        this.#watchers.set(plan.path, watcher);
      }
    }
    if (!plan.target) return;
    const type = propertyNameToChangeEventType(plan.topLevel);
    this.#listen(type);
    this.#writtenBack ??= new Map();
    const others = this.#writtenBack.get(type);
    if (others) others.push(plan);
    else this.#writtenBack.set(type, [plan]);
  }

  /** Gives the value of this property to the elements inside, also when the element changes it by itself. */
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
    if (this.#setting.includes(name)) return;
    for (const plan of this.#writtenBack?.get(event.type) ?? []) {
      const { path } = plan;
      const changed = path === name ? value : getPropertyValue(value, path.slice(name.length + 1));
      if (updatedFrom === 'external' && this.#delivered?.has(path) && this.#delivered.get(path) === changed) continue;
      this.#delivered?.delete(path);
      // What still waits to be set is older than this.
      this.#tracker?.dropChange(path);
      this.#writeBack(plan, changed);
    }
  }

  dispose(): void {
    for (const watcher of this.#watchers?.values() ?? nothing) watcher.dispose();
    for (const type of this.#types ?? nothing) this.target.removeEventListener(type, this);
    this.#tracker?.dispose();
    DataBindingProvider.getInstance().__NotifyBindingsDisposed(this.target);
  }

  /** Sets the value at once, or has it wait for others, so that the element takes them together. */
  deliver({ path, topLevel, metadata }: PropertyPlan, given: unknown, isAtOnce: boolean): void {
    const { context } = this;
    const value =
      metadata._eventListener && isFunction(given)
        ? (event: Event) => callListener(given, event, context)
        : copyOf(given);
    if (isAtOnce) {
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
    const before = this.#setting;
    this.#setting = names;
    try {
      set();
    } catch (error) {
      getElementState(this.target)?.rejectBindingProvider(error);
      failures.report(error);
    } finally {
      this.#setting = before;
    }
  }

  #listen(type: string): void {
    this.#types ??= new Set();
    if (this.#types.has(type)) return;
    this.#types.add(type);
    this.target.addEventListener(type, this);
  }

  /**
   * A text that is written later is a value, which the element takes over, and the expression before it is done with.
   * An expression in it is left alone: such a text may come from anywhere.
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
    // The element is about to go without a value, and takes this one after that.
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
    private isAtOnce: boolean,
  ) {
    super();
  }

  protected override run(): void {
    const { setter, plan, isAtOnce } = this;
    this.isAtOnce = false;
    try {
      const value = unwrap(plan.evaluate(setter.context, setter.target));
      this.endReading();
      setter.deliver(plan, value, isAtOnce);
    } catch (error) {
      failures.report(error);
    }
  }
}
