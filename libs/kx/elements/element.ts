import { getDefaultValue } from '../kernel/metadata/defaultValues.ts';
import type { PlainRecord } from '../kernel/plainRecord.ts';
import type { ElementMetadata, EventMetadata, KnownExtension, MethodMetadata, SlotMetadata } from './metadata.ts';
import { metadataOf, type Properties, type Property, type ValueOf } from './property.ts';
import type { PropertyChange } from './propertyChange.ts';

/**
 * Declares an element. Its metadata, its defaults and all its types are derived from this one place:
 *
 *     export const ratingGauge = element(
 *       'kx-rating-gauge',
 *       {
 *         value: number.writeback(),
 *         max: number.or(5),
 *         size: oneOf('small', 'medium', 'large').or('medium'),
 *         labels: record({ empty: string, full: string }),
 *       },
 *       { methods: ['refresh'], events: ['kxSelect'] },
 *     );
 *
 * Then implement it in one of three ways:
 *
 * - as a widget: `class RatingGauge extends BaseComponent<OptionsOf<typeof ratingGauge>>` with
 *   `static defaults = ratingGauge.defaults`, followed by `defineWidget(ratingGauge, RatingGauge)`;
 * - as a virtual-DOM component, a function or a class with `PropsOf<typeof ratingGauge>`:
 *   `export const RatingGauge = defineComponent(ratingGauge, (props) => ...)`;
 * - as a view whose view model gets `PropertiesOf<typeof ratingGauge>`:
 *   `Composite.register(ratingGauge.tag, { view, viewModel, metadata: ratingGauge.metadata })`.
 *
 * Finally add the tag to those the compiler knows, so that `createElement` and `querySelector` return a typed element:
 *
 *     declare global {
 *       interface HTMLElementTagNameMap {
 *         'kx-rating-gauge': ElementOf<typeof ratingGauge, RatingGauge>;
 *       }
 *     }
 *
 * Outside the framework, declarations come from `kxs/kxelement`, widgets from `kxs/kxcomponentcore` and components from
 * `kxs/kxvcomponent`. In tests, `kxs/kxtestpage` shows the element. For short examples see `inputs/text/inputText.ts` and
 * `controls/progress/progressBar.tsx`.
 */
export function element<
  const Tag extends string,
  Own extends Properties,
  const Methods extends Names<MethodMetadata> = readonly [],
  const Events extends Names<EventMetadata> = readonly [],
  const Slots extends Names<SlotMetadata> = readonly [],
>(
  tag: Tag,
  properties: Own,
  details: ElementDetails<Methods, Events, Slots> = {},
): ElementDeclaration<Own, Methods, Events, Slots, Tag> {
  const { methods, events, slots, extension } = details;
  const metadata: ElementMetadata = {
    properties: metadataOf(properties),
    ...(methods && { methods: named(methods) }),
    ...(events && { events: named(events) }),
    ...(slots && { slots: named(slots) }),
    ...(extension && { extension: { ...extension } }),
  };
  return { tag, properties, metadata, defaults: defaultsIn(properties) };
}

/** A list of names, or a record with details for each name. */
export type Names<Detail> = readonly string[] | Readonly<Record<string, Detail>>;

export interface ElementDetails<Methods, Events, Slots> {
  /** Methods of the widget, component or view model that pages can call on the element. */
  readonly methods?: Methods;
  readonly events?: Events;
  /** "" is the default slot. */
  readonly slots?: Slots;
  readonly extension?: KnownExtension;
}

export interface ElementDeclaration<
  Own extends Properties = Properties,
  Methods = unknown,
  Events = unknown,
  Slots = unknown,
  Tag extends string = string,
> {
  readonly tag: Tag;
  readonly properties: Own;
  readonly metadata: ElementMetadata;
  /** Defaults by the names of the widget's options or the component's props. */
  readonly defaults: PlainRecord;
  /** Never set. Carries types for the compiler. */
  readonly _types?: { readonly methods: Methods; readonly events: Events; readonly slots: Slots };
}

/**
 * Returns the defaults of some properties. Also works for base classes that have no element of their own. Defaults from
 * `orFrom` are computed when they are read.
 */
export function defaultsIn(properties: Properties): PlainRecord {
  const defaults: PlainRecord = {};
  for (const [property, { metadata, getDefault }] of Object.entries(properties)) {
    const { _COPY_TO_INNER_ELEM, _OPTION: name = property } = metadata.extension ?? {};
    if (_COPY_TO_INNER_ELEM) continue;
    const value = getDefaultValue(metadata, true);
    if (getDefault) Object.defineProperty(defaults, name, { enumerable: true, get: getDefault });
    else if (value !== undefined) defaults[name] = value;
  }
  return Object.freeze(defaults);
}

function named<Detail extends object>(names: Names<Detail>): Readonly<Record<string, Detail | object>> {
  return isList(names) ? Object.fromEntries(names.map((name) => [name, {}])) : names;
}

function isList(names: Names<unknown>): names is readonly string[] {
  return Array.isArray(names);
}

export type NameIn<Declared> = Declared extends readonly (infer Name extends string)[]
  ? Name
  : Extract<keyof Declared, string>;

/** The name of the implementing method. */
type ImplementingMethod<Methods, Name> = Name extends keyof Methods
  ? Methods[Name] extends { readonly internalName: infer Internal }
    ? Internal
    : Name
  : Name;

/** Methods that an implementation must have for these element methods to work. */
export type RequiredMethods<Methods> = {
  readonly [Name in NameIn<Methods> as ImplementingMethod<Methods, Name> & string]: (...parameters: never) => unknown;
};

type IsReadOnly<Declared> = Declared extends Property<unknown, { readonly readOnly: true }> ? true : false;

type Writable<Own extends Properties> = {
  [Name in keyof Own as IsReadOnly<Own[Name]> extends true ? never : Name]: ValueOf<Own[Name]> | null | undefined;
};

type ReadOnly<Own extends Properties> = {
  readonly [Name in keyof Own as IsReadOnly<Own[Name]> extends true ? Name : never]:
    | ValueOf<Own[Name]>
    | null
    | undefined;
};

type Listener<Detail> = ((event: CustomEvent<Detail>) => void) | null | undefined;

type Listeners<Own extends Properties, Events> = {
  [Name in keyof Own as `on${Capitalize<Name & string>}Changed`]: Listener<PropertyChange>;
} & {
  [Name in NameIn<Events> as `on${Capitalize<Name>}`]: Listener<Readonly<Record<string, unknown>>>;
};

type MethodsOf<Methods, Behind> = {
  readonly [Name in NameIn<Methods>]: ImplementingMethod<Methods, Name> extends keyof Behind
    ? Behind[ImplementingMethod<Methods, Name>]
    : (...parameters: readonly unknown[]) => unknown;
};

type Path = `${string}.${string}`;

/** Methods that all elements of the framework have. `unset` restores the default of a property. */
interface PropertyAccess<Values> {
  getProperty<Name extends keyof Values>(name: Name): Values[Name];
  getProperty(path: Path): unknown;
  setProperty<Name extends keyof Values>(name: Name, value: Values[Name]): void;
  setProperty(path: Path, value: unknown): void;
  setProperties(values: Partial<Values>): void;
  unset(path: keyof Values | Path): void;
}

/** Properties of an element, as its view model reads and writes them. */
export type PropertiesOf<Declared> =
  Declared extends ElementDeclaration<infer Own>
    ? { [Name in keyof Own]: ValueOf<Own[Name]> | null | undefined }
    : never;

/**
 * An element as application code sees it. `Behind` is the widget, component or view model that implements its methods.
 */
export type ElementOf<Declared, Behind = unknown> =
  Declared extends ElementDeclaration<infer Own, infer Methods, infer Events>
    ? HTMLElement &
        Writable<Own> &
        ReadOnly<Own> &
        Listeners<Own, Events> &
        MethodsOf<Methods, Behind> &
        PropertyAccess<Writable<Own> & ReadOnly<Own>>
    : never;
