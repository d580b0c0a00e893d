import type { ViewModelContext } from '../libs/kx/composite/viewModel.ts';
import type { ReadonlyObservable } from '../libs/kx/observable/index.ts';
import type { DataProvider } from '../libs/kx/providers/contract.ts';

// Declarations with which the compiler understands views. Only the code that `views.ts` generates uses them, and it
// never runs. Their names begin with "$", so that views can use all others.

type Plain<Value> = Value extends ReadonlyObservable<infer Inner> ? Inner : Value;

/** Entry of `kx-bind-for-each`. */
interface Current<Entry> {
  readonly data: Entry;
  readonly index: number;
  readonly observableIndex: ReadonlyObservable<number>;
}

type EntryOf<List> = List extends readonly (infer Entry)[]
  ? Entry
  : List extends DataProvider<unknown, infer Row>
    ? Row
    : never;

type PropertiesOf<Model> = Model extends abstract new (
  context: ViewModelContext<infer Properties>,
) => unknown
  ? Properties
  : unknown;

/** Data that elements pass to their templates and events isn't declared anywhere. */
// biome-ignore lint/suspicious/noExplicitAny: so a template may use all of it
type Unknown = any;

export interface Context<Model> {
  readonly $properties: PropertiesOf<Model>;
  readonly $uniqueId: string;
  readonly $unique: string;
  readonly $element: Element;
  readonly $current: Unknown;
}

/** Marks an expression that the view displays or passes to an element. */
export declare function $show(value: unknown): void;
/** Keeps the compiler from reporting names that the view doesn't use. */
export declare function $use(...names: readonly unknown[]): void;
/** The data that an element passes to its template. */
export declare const $given: Unknown;

/** Refuses observables as conditions, since they are always true. The view has to use their value instead. */
export declare function $decide<Value>(
  value: Value extends ReadonlyObservable<unknown> ? 'an observable, which is always true: write .value' : Value,
): void;

type Falsy = false | '' | 0 | null | undefined;

type Truthy<Value> =
  Value extends ReadonlyObservable<infer Inner>
    ? Value & { readonly value: Exclude<Inner, Falsy> }
    : Exclude<Value, Falsy>;

/** The condition of a `kx-bind-if` can also be an observable. Inside the block, its value is known to exist. */
export declare function $holds<Value>(value: Value): value is Truthy<Value>;

export declare function $entries<List>(list: List): readonly Current<EntryOf<NonNullable<Plain<List>>>>[];

export declare function $entry<Data>(data: Data): Current<Data>;

type EventOf<Type> = Type extends keyof HTMLElementEventMap ? HTMLElementEventMap[Type] : Unknown;

/**
 * Listeners get the event and the entry of the surrounding loop. Outside of loops, they get the view model instead of
 * an entry.
 */
export declare function $listen<Type extends string, Item>(
  type: Type,
  item: Item,
  listener: ((event: EventOf<Type>, item: Item, context: Unknown) => unknown) | null | undefined,
): void;

type Tag = Extract<keyof HTMLElementTagNameMap, `kx-${string}`>;

/** Texts that an attribute may have, depending on the type of its property. */
type TextOf<Value> = unknown extends Value
  ? string
  : Value extends string
    ? Value
    : Value extends number
      ? `${number}`
      : Value extends boolean
        ? '' | 'true' | 'false'
        : Value extends object
          ? string
          : never;

export declare function $element(tag: Tag): void;

export declare function $attribute<Name extends Tag, Property extends keyof HTMLElementTagNameMap[Name]>(
  tag: Name,
  property: Property,
  text?: TextOf<HTMLElementTagNameMap[Name][Property]>,
): void;

type ListenerOf<Element> = Extract<keyof Element, `on${string}`> | `on${Capitalize<keyof HTMLElementEventMap>}`;

export declare function $event<Name extends Tag>(tag: Name, listener: ListenerOf<HTMLElementTagNameMap[Name]>): void;
