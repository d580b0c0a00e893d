import { getElementInfo } from '../elements/elementError.ts';
import { withValueAt } from '../elements/valueAtPath.ts';
import { compareValues } from '../kernel/equality.ts';
import { Logger } from '../kernel/logger.ts';
import {
  type Triggered,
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

/** The options of all widgets. An option named like an event hears of that event on plain widgets. */
export interface BaseOptions {
  /**
   * The menu of a plain widget, or a selector or a function that finds it. Custom elements have theirs in the slot
   * "contextMenu".
   */
  contextMenu?: Element | string | (() => Element | null) | null;
  /** Attributes for the outermost element of the widget. */
  rootAttributes?: Readonly<Record<string, string>> | null;
  disabled?: boolean;
  /** Texts that replace the framework's, by their keys. */
  translations?: object;
  optionChange?: WidgetCallback;
  destroy?: WidgetCallback;
}

type NameIn<Options> = keyof Options & string;
/** From an option to a member of the record that it holds. */
type PathInside = `${string}.${string}`;

type WriteOne = readonly [path: string, value: unknown, flags?: OptionFlags | undefined];
type WriteMany = readonly [values: object, flags?: OptionFlags | undefined];

function isWriteMany(parameters: readonly [string] | WriteOne | WriteMany): parameters is WriteMany {
  return typeof parameters[0] === 'object';
}

/** Options that can be read and written, and that tell when they change. */
export abstract class OptionOwner<Options extends BaseOptions> {
  constructor(
    readonly element: HTMLElement,
    /** Without it, the widget is a plain one, which code of a page made. */
    protected readonly host: WidgetHost | undefined,
    protected readonly store: OptionStore,
  ) {}

  /** A copy of all options. */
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

  /** Like `option`, for code that knows no names: the value at a dotted path, or null. */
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

  /** Stores one option and makes it effective. */
  protected _setOption(name: string, value: unknown, flags: OptionFlags): void {
    const previous = this.readOption(name);
    this.store.write(name, value, flags.subkey);
    this._OptionStored(name, value);
    this._optionChanged(name, value, previous, flags);
  }

  /** Follows an option that was written, before anybody hears of it. */
  protected _OptionStored(_name: string, _value: unknown): void {}

  protected _optionChanged(name: string, value: unknown, previous: unknown, flags: OptionFlags): void {
    if (flags._context?.skipEvent) return;
    const change = describeChange(name, value, previous, flags);
    if (this.host) triggerPropertyChange(this.host, change, flags._context?.originalEvent);
    else this._trigger('optionChange', flags._context?.originalEvent, change);
  }

  /** Whether a write would change nothing. */
  protected _CompareOptionValues(name: string, before: unknown, after: unknown): boolean {
    return this.host?.isWriteback(name) ? compareValues(before, after) : before === after;
  }

  /** Tells of an event, and says whether to go on: nobody cancelled it. */
  _trigger(type: string, event?: Event | null, data?: object): boolean {
    return this._trigger2(type, event, data).proceed;
  }

  protected _trigger2(type: string, originalEvent?: Event | null, data: object = {}): Triggered {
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
