import { getElementInfo } from '../elements/elementError.ts';
import { withValueAt } from '../elements/valueAtPath.ts';
import { compareValues } from '../kernel/equality.ts';
import { Logger } from '../kernel/logger.ts';
import {
  type TriggerResult,
  triggerOnElement,
  triggerOnPlainWidget,
  triggerPropertyChange,
  type WidgetCallback,
} from './events.ts';
import { describeChange } from './options/describeChange.ts';
import type { OptionFlags } from './options/flags.ts';
import type { OptionStore } from './options/optionStore.ts';
import { relocatingSlots } from './slotRelocation.ts';
import type { WidgetHost } from './widgetHost.ts';

/** Options of all widgets. On plain widgets, an option with the name of an event is called for that event. */
export interface BaseOptions {
  /**
   * Menu of a plain widget, or a selector or function that finds it. Custom elements have their menu in the slot
   * "contextMenu".
   */
  contextMenu?: Element | string | (() => Element | null) | null;
  /** Attributes for the outermost element of the widget. */
  rootAttributes?: Readonly<Record<string, string>> | null;
  disabled?: boolean;
  /** Replacements for the framework's texts, by key. */
  translations?: object;
  optionChange?: WidgetCallback;
  destroy?: WidgetCallback;
}

type NameIn<Options> = keyof Options & string;
/** Path from an option to a member of its record. */
type PathInside = `${string}.${string}`;

type WriteOne = readonly [path: string, value: unknown, flags?: OptionFlags | undefined];
type WriteMany = readonly [values: object, flags?: OptionFlags | undefined];

function isWriteMany(parameters: readonly [string] | WriteOne | WriteMany): parameters is WriteMany {
  return typeof parameters[0] === 'object';
}

/** Base class for reading and writing options. Reports their changes in events. */
export abstract class OptionOwner<Options extends BaseOptions> {
  constructor(
    readonly element: HTMLElement,
    /** The custom element. Undefined for a plain widget, which the application has created itself. */
    protected readonly host: WidgetHost | undefined,
    protected readonly store: OptionStore,
  ) {}

  /** Returns a copy of all options. */
  option(): Partial<Options>;
  option<Name extends NameIn<Options>>(name: Name): Exclude<Options[Name], undefined> | null;
  option(path: PathInside): unknown;
  option<Name extends NameIn<Options>>(name: Name, value: Options[Name] | undefined, flags?: OptionFlags): this;
  option(path: PathInside, value: unknown, flags?: OptionFlags): this;
  option(values: Partial<Options>, flags?: OptionFlags): this;
  option(...parameters: readonly [] | readonly [string] | WriteOne | WriteMany): unknown {
    if (parameters.length === 0) return this.store.copy();
    if (isWriteMany(parameters)) return this.writeOptions(...parameters);
    return parameters.length === 1 ? this.readOption(...parameters) : this.writeOption(...parameters);
  }

  /** Like `option`, but without type checks for names. Returns the value at a dotted path, or null. */
  readOption(path: string): unknown {
    if (!path.includes('.')) return this.store.read(path) ?? null;
    const [name = '', ...rest] = path.split('.');
    return this.store.read(name, rest) ?? null;
  }

  writeOption(path: string, value: unknown, flags: OptionFlags = {}): this {
    const [name = '', ...rest] = path.split('.');
    if (rest.length === 0) return this.writeOptions({ [name]: value }, flags);
    const record = withValueAt(this.store.readStored(name), rest, value);
    return this.writeOptions({ [name]: record }, { ...flags, subkey: rest.join('.'), subproperty: { path, value } });
  }

  writeOptions(values: object, flags: OptionFlags = {}): this {
    const changed = Object.entries(values).filter(([name, value]) => flags.changed || this.#isNew(name, value));
    if (changed.length === 0) return this;
    relocatingSlots(() => {
      if (flags._context?.internalSet) this._internalSetOptions(changed, flags);
      else this._setOptions(changed, flags);
    });
    return this;
  }

  protected _internalSetOptions(values: readonly (readonly [string, unknown])[], flags: OptionFlags): void {
    for (const [name, value] of values) {
      const previous = this.readOption(name);
      this.store.write(name, value, flags.subkey);
      this._optionChanged(name, value, previous, flags);
    }
  }

  protected _setOptions(values: readonly (readonly [string, unknown])[], flags: OptionFlags): void {
    for (const [name, value] of values) this._setOption(name, value, flags);
  }

  /** Stores an option and applies it. */
  protected _setOption(name: string, value: unknown, flags: OptionFlags): void {
    const previous = this.readOption(name);
    this.store.write(name, value, flags.subkey);
    this._OptionStored(name, value);
    this._optionChanged(name, value, previous, flags);
  }

  /** Applies a new value of an option. Called before listeners are notified. */
  protected _OptionStored(_name: string, _value: unknown): void {}

  protected _optionChanged(name: string, value: unknown, previous: unknown, flags: OptionFlags): void {
    if (flags._context?.skipEvent) return;
    const change = describeChange(name, value, previous, flags);
    if (this.host) triggerPropertyChange(this.host, change, flags._context?.originalEvent);
    else this._trigger('optionChange', flags._context?.originalEvent, change);
  }

  /** Whether two values of an option are the same, so that writing has no effect. */
  protected _CompareOptionValues(name: string, before: unknown, after: unknown): boolean {
    return this.host?.isWriteback(name) ? compareValues(before, after) : before === after;
  }

  /** Fires an event. Returns false if a listener canceled it. */
  _trigger(type: string, event?: Event | null, data?: object): boolean {
    return this._trigger2(type, event, data).proceed;
  }

  protected _trigger2(type: string, originalEvent?: Event | null, data: object = {}): TriggerResult {
    const detail = originalEvent ? { ...data, originalEvent } : { ...data };
    if (!this.host) return triggerOnPlainWidget(this.element, type, detail, this.store.read(type));
    return triggerOnElement(this.host, type, detail);
  }

  #isNew(name: string, value: unknown): boolean {
    if (!this._CompareOptionValues(name, this.store.read(name), value)) return true;
    const { host } = this;
    if (host) {
      Logger.info(
        () => `${getElementInfo(host.element)}: Ignoring property set for property '${name}' with same value.`,
      );
    }
    return false;
  }
}
