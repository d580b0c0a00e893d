/*
 * Turns a binding string on an element into a live widget. A registered binding gives the element
 * a BoundComponent, which reads the widget's name and hands the remaining members to a
 * BoundWidget. There, an OptionWatcher per option evaluates its expression: first values are
 * gathered for creating the widget, and later ones pass through a change tracker to the widget's
 * option method. In the other direction, option changes that the widget announces by event are
 * written back to the view's expressions. Managed attributes can replace an option by others; they
 * are looked up when a widget is bound, so they have to be added before that.
 */
import type { Binding } from '../../binding/bindingSite.ts';
import { ChangeTracker, getGlobalChangeQueue, type PropertyChanges } from '../../binding/changeQueue.ts';
import type { BindingContext } from '../../binding/expression/index.ts';
import { type BoundExpression, registerNamedBinding } from '../../binding/namedBindings.ts';
import { writeExpression } from '../../binding/writeExpression.ts';
import { Logger } from '../../kernel/logger.ts';
import { isPlainRecord } from '../../kernel/plainRecord.ts';
import { failures, untracked, unwrap, Watcher } from '../../observable/index.ts';
import type { BaseComponent } from '../baseComponent.ts';
import { __GetWidgetConstructor } from '../componentAccess.ts';
import { createWidget } from '../elementWidgets.ts';
import type { OptionChange } from '../options/flags.ts';
import { widgetNamesOf } from '../widgetClasses.ts';
import { findWidgetType } from '../widgetTypes.ts';

/** Element with a binding, and the context for its expressions. */
export interface BoundPlace {
  readonly element: HTMLElement;
  readonly context: BindingContext;
}

/** Converts options that a view specifies in another form than the widget needs. */
export interface ManagedAttributes {
  readonly attributes?: readonly string[];
  /** Returns the options to set instead. */
  readonly init?: (name: string, value: unknown, place: BoundPlace) => PropertyChanges;
  readonly update?: (name: string, value: unknown, place: BoundPlace) => PropertyChanges;
  readonly afterCreate?: (place: BoundPlace, widget: BaseComponent) => void;
  readonly beforeDestroy?: (place: BoundPlace) => void;
  /** Names of other widgets whose managed attributes also apply here. */
  readonly use?: string | readonly string[];
}

interface ComponentBindingOptions {
  /** Name of the widget. If it's missing, the binding has to specify the name. */
  readonly componentName?: string;
  readonly afterCreate?: (place: BoundPlace, widget: BaseComponent) => void;
  readonly beforeDestroy?: (place: BoundPlace) => void;
}

type Members = ReadonlyMap<string, BoundExpression>;

/**
 * Creates the widgets that views specify in binding strings: `data-bind="kxComponent: {component: 'kxSlider', value:
 * size}"`.
 */
export class ComponentBinding {
  static readonly #default = new ComponentBinding();
  readonly #managed = new Map<string, readonly ManagedAttributes[]>();

  constructor(readonly options: ComponentBindingOptions = {}) {}

  /**
   * Returns the binding behind "kxComponent". Its managed attributes also apply to all other bindings that don't manage
   * the same attributes themselves.
   */
  static getDefaultInstance(): ComponentBinding {
    return ComponentBinding.#default;
  }

  /** Registers this binding under a name that views can use. */
  register(name: string): void {
    registerNamedBinding(name, (element, value, context) => {
      const component = new BoundComponent(this, element, value, context);
      component.start();
      return component;
    });
  }

  /** Adds managed attributes for widgets with this name and those that extend them. Without a name, for all widgets. */
  manage(attributes: ManagedAttributes, widgetName = '@global'): void {
    this.#managed.set(widgetName, [...(this.#managed.get(widgetName) ?? []), attributes]);
  }

  #collect(name: string): readonly ManagedAttributes[] {
    const entries = (this.#managed.get(name) ?? []).toReversed();
    return entries.flatMap((entry) => {
      const used = name === '@global' ? [] : [entry.use ?? []].flat();
      return [...(entry.attributes ? [entry] : []), ...used.flatMap((other) => this.#collect(other))];
    });
  }

  /** Finds the managed attributes for an option. `widgetNames` begins with the widget's own name. */
  findManaged(option: string, widgetNames: readonly string[]): ManagedAttributes | undefined {
    const names = [...widgetNames.filter((name, index) => index === 0 || name.startsWith('kx')), '@global'];
    const found = names.flatMap((name) => this.#collect(name)).find(({ attributes }) => attributes?.includes(option));
    const isDefault = this === ComponentBinding.#default;
    return found ?? (isDefault ? undefined : ComponentBinding.#default.findManaged(option, widgetNames));
  }
}

/**
 * Replaces observables by their values at every depth of arrays and plain records, which are
 * copied on the way. Other objects are returned as they are, without a look inside.
 */
function deepUnwrap(value: unknown): unknown {
  const plain = unwrap(value);
  if (Array.isArray(plain)) return plain.map(deepUnwrap);
  if (!isPlainRecord(plain)) return plain;
  return Object.fromEntries(Object.entries(plain).map(([name, member]) => [name, deepUnwrap(member)]));
}

/** An element whose widget follows a binding string. If the name of the widget changes, another widget replaces it. */
class BoundComponent extends Watcher implements Binding {
  #widget: BoundWidget | undefined;

  constructor(
    private readonly binding: ComponentBinding,
    readonly target: HTMLElement,
    private readonly value: BoundExpression,
    private readonly context: BindingContext,
  ) {
    super();
  }

  /**
   * Evaluates just what is needed to choose the widget. For an object literal that is the name, so
   * the options are left to their own watchers; for another expression it is the whole object, so
   * a new object means a new widget. If evaluation throws, the previous widget stays, because it
   * is ended only afterwards.
   */
  protected override run(): void {
    try {
      const members = this.#readMembers();
      const { componentName } = this.binding.options;
      const nameExpression = members?.get('component') ?? members?.get('role');
      // A name fixed by the binding wins over `component`, and that over `role`. With a fixed name
      // the expression isn't evaluated at all.
      const name = componentName ?? unwrap(nameExpression?.evaluate(this.context, this.target));
      this.endReading();
      this.#widget?.end(true);
      this.#widget = undefined;
      if (!members) Logger.error('kxComponent binding should evaluate to an object');
      else if (!name) Logger.error('component attribute is required for the kxComponent binding');
      else this.#widget = this.#create(String(name), members);
    } catch (error) {
      failures.report(error);
    }
  }

  /** Returns the members of an object literal in the view, or of the object that an expression returns. */
  #readMembers(): Members | undefined {
    if (this.value.members) return this.value.members;
    const value = unwrap(this.value.evaluate(this.context, this.target));
    if (!isPlainRecord(value)) return undefined;
    return new Map(
      Object.keys(value).map((name) => [name, { evaluate: () => value[name], write: undefined, members: undefined }]),
    );
  }

  #create(name: string, members: Members): BoundWidget | undefined {
    const widgetType = findWidgetType(name);
    if (!widgetType) {
      Logger.error('Component %s is not found', name);
      return undefined;
    }
    const options = [...members].filter(([option]) => option !== 'component' && option !== 'role');
    const place = { element: this.target, context: this.context };
    return new BoundWidget(this.binding, widgetType, new Map(options), place);
  }

  override dispose(): void {
    super.dispose();
    this.#widget?.end(false);
  }
}

class BoundWidget {
  readonly #ended = new AbortController();
  readonly #tracker: ChangeTracker;
  readonly #watchers: readonly OptionWatcher[];
  readonly #managed: ReadonlyMap<string, ManagedAttributes>;
  readonly #widget: BaseComponent;

  constructor(
    private readonly binding: ComponentBinding,
    { type, readOnly }: NonNullable<ReturnType<typeof findWidgetType>>,
    private readonly options: Members,
    private readonly place: BoundPlace,
  ) {
    const { element } = place;
    const { signal } = this.#ended;
    const names = widgetNamesOf(type);
    const managed = [...options.keys()].flatMap((option) => {
      const entry = binding.findManaged(option, names);
      return entry ? [[option, entry] as const] : [];
    });
    this.#managed = new Map(managed);
    this.#tracker = new ChangeTracker((changes) => this.#set(changes), getGlobalChangeQueue());
    const initialOptions: Record<string, unknown> = {};
    // start() has to run each watcher at once, because createWidget() below takes what the first
    // runs have put in `initialOptions`. No widget exists during those runs.
    this.#watchers = [...options].map(([option, expression]) => {
      // Read-only options are taken from the first run and ignored later, unless they are managed:
      // then the entry's `update` decides.
      const watcher = new OptionWatcher(expression, place, (value, isFirst) => {
        const entry = this.#managed.get(option);
        const convert = isFirst ? entry?.init : entry?.update;
        // Three cases: a converter supplies the options to set, a managed option without one sets
        // nothing, and an unmanaged option is passed under its own name. With only `init` given,
        // the first value is converted and later ones yield {}.
        const changes = convert ? convert(option, value, place) : entry ? {} : { [option]: value };
        if (isFirst) Object.assign(initialOptions, changes);
        else if (entry || !readOnly.has(option))
          for (const name in changes) this.#tracker.addChange(name, changes[name]);
      });
      watcher.start();
      return watcher;
    });
    // Both listeners are added before the widget is created, so that what it announces during
    // creation is heard too. The target is compared because an event may bubble up from a widget
    // further down.
    element.addEventListener(
      '_kxDestroy',
      (event) => {
        if (event.target === element) this.#handleDestroyed();
      },
      { signal },
    );
    element.addEventListener('kxoptionchange', (event) => this.#writeBack(event), { signal });
    const isPath = (name: string) => name.includes('.');
    // Options with a path are left out of the initial object and set one by one once the widget
    // exists. With {size: 4, 'limits.low': 1}, the widget is created with size 4 and then gets
    // option('limits.low', 1).
    const plain = Object.entries(initialOptions).filter(([name]) => !isPath(name));
    this.#widget = createWidget(type, element, Object.fromEntries(plain));
    for (const name of Object.keys(initialOptions).filter(isPath)) this.#call('option', name, initialOptions[name]);
    binding.options.afterCreate?.(place, this.#widget);
    // An entry may manage several of the options, so the set makes sure that it is called once.
    for (const entry of new Set(this.#managed.values())) entry.afterCreate?.(place, this.#widget);
  }

  #call(method: string, ...parameters: readonly unknown[]): void {
    __GetWidgetConstructor(this.place.element, this.#widget.widgetName)?.(method, ...parameters);
  }

  #set(changes: PropertyChanges): void {
    const entries = Object.entries(changes);
    // Whole options go first in one call, then the paths, so that a new `limits` doesn't overwrite
    // a `limits.low` from the same batch.
    const plain = entries.filter(([name]) => !name.includes('.'));
    if (plain.length > 0) this.#call('option', Object.fromEntries(plain));
    for (const [name, value] of entries) if (name.includes('.')) this.#call('option', name, value);
  }

  #writeBack(event: Event): void {
    if (event.target !== this.place.element || !(event instanceof CustomEvent)) return;
    const { option, value, optionMetadata }: OptionChange = event.detail;
    const expression = this.options.get(option);
    if (!expression || optionMetadata.writeback !== 'shouldWrite') return;
    // Writing can change the very observable that the option's watcher reads. The option is
    // suspended so that this change doesn't return to the widget, and `finally` lifts the
    // suspension even if writing fails.
    this.#tracker.suspend(option);
    try {
      // The widget may change an option while some watcher is running, and that watcher shouldn't
      // depend on what is read for writing.
      untracked(() => writeExpression(expression, this.place.context, this.place.element, value));
    } finally {
      this.#tracker.resume(option);
    }
  }

  /**
   * Runs the hooks while the place is still bound, then ends without destroy(), as the widget is
   * already being destroyed.
   */
  #handleDestroyed(): void {
    this.binding.options.beforeDestroy?.(this.place);
    for (const entry of new Set(this.#managed.values())) entry.beforeDestroy?.(this.place);
    this.end(false);
  }

  /** Ends the binding. The widget isn't destroyed if its element is removed with the view. */
  end(shouldDestroy: boolean): void {
    for (const watcher of this.#watchers) watcher.dispose();
    // Comes before abort(), so that the listener for `_kxDestroy` is still there to run the
    // beforeDestroy hooks. That listener calls end(false) in turn, so the steps here have to bear
    // repetition.
    if (shouldDestroy) this.#widget.destroy();
    this.#tracker.dispose();
    this.#ended.abort();
  }
}

class OptionWatcher extends Watcher {
  #isFirst = true;

  constructor(
    private readonly expression: BoundExpression,
    private readonly place: BoundPlace,
    private readonly deliver: (value: unknown, isFirst: boolean) => void,
  ) {
    super();
  }

  protected override run(): void {
    const isFirst = this.#isFirst;
    this.#isFirst = false;
    const value = deepUnwrap(this.expression.evaluate(this.place.context, this.place.element));
    // Keeps what the converters read in deliver() apart from the dependencies of the expression.
    this.endReading();
    this.deliver(value, isFirst);
  }
}
