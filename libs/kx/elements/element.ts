import { getDefaultValue } from '../kernel/metadata/defaultValues.ts';
import type { PlainRecord } from '../kernel/plainRecord.ts';
import type { ElementMetadata, EventMetadata, KnownExtension, MethodMetadata, SlotMetadata } from './metadata.ts';
import { metadataOf, type Properties, type Property, type ValueOf } from './property.ts';
import type { PropertyChange } from './propertyChange.ts';

/**
 * An element is declared once, and its metadata, its defaults and all its types follow from that:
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
 * Then comes what stands behind it, one of three:
 *
 * - a widget: `class RatingGauge extends BaseComponent<OptionsOf<typeof ratingGauge>>` with
 *   `static defaults = ratingGauge.defaults`, and below it `defineWidget(ratingGauge, RatingGauge)`;
 * - a component of the virtual DOM, which gets `PropsOf<typeof ratingGauge>`:
 *   `export const RatingGauge = defineComponent(ratingGauge, (props) => ...)`, or a class in place of the function;
 * - a view with a view model that gets `PropertiesOf<typeof ratingGauge>`:
 *   `Composite.register(ratingGauge.tag, { view, viewModel, metadata: ratingGauge.metadata })`.
 *
 * Last, the page gets to know the tag, so that `createElement` and `querySelector` return the element with its types:
 *
 *     declare global {
 *       interface HTMLElementTagNameMap {
 *         'kx-rating-gauge': ElementOf<typeof ratingGauge, RatingGauge>;
 *       }
 *     }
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

/** Names alone, or by each name what else there is to say. */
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
  /** By the names that widgets and components use. */
  readonly defaults: PlainRecord;
  /** Only for the compiler. */
  readonly _types?: { readonly methods: Methods; readonly events: Events; readonly slots: Slots };
}

/**
 * The defaults that some properties declare, for base classes that stand behind no element of their own. Those that only
 * the running page knows are asked for at each reading.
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

/** The operation behind a method. */
type Operation<Methods, Name> = Name extends keyof Methods
  ? Methods[Name] extends { readonly internalName: infer Internal }
    ? Internal
    : Name
  : Name;

/** What an object must be able to do to stand behind an element with these methods. */
export type Capable<Methods> = {
  readonly [Name in NameIn<Methods> as Operation<Methods, Name> & string]: (...parameters: never) => unknown;
};

type IsReadOnly<Declared> = Declared extends Property<unknown, { readonly readOnly: true }> ? true : false;

type Writable<Own extends Properties> = {
  [Name in keyof Own as IsReadOnly<Own[Name]> extends true ? never : Name]: ValueOf<Own[Name]> | null | undefined;
};

type Told<Own extends Properties> = {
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
  readonly [Name in NameIn<Methods>]: Operation<Methods, Name> extends keyof Behind
    ? Behind[Operation<Methods, Name>]
    : (...parameters: readonly unknown[]) => unknown;
};

type Path = `${string}.${string}`;

/** What all elements of the framework can do. `unset` gives a property its default again. */
interface PropertyAccess<Values> {
  getProperty<Name extends keyof Values>(name: Name): Values[Name];
  getProperty(path: Path): unknown;
  setProperty<Name extends keyof Values>(name: Name, value: Values[Name]): void;
  setProperty(path: Path, value: unknown): void;
  setProperties(values: Partial<Values>): void;
  unset(path: keyof Values | Path): void;
}

/** The properties as the view model behind an element reads and writes them. */
export type PropertiesOf<Declared> =
  Declared extends ElementDeclaration<infer Own>
    ? { [Name in keyof Own]: ValueOf<Own[Name]> | null | undefined }
    : never;

/** The element as code of a page knows it. `Behind` is the widget, component or view model that has its methods. */
export type ElementOf<Declared, Behind = unknown> =
  Declared extends ElementDeclaration<infer Own, infer Methods, infer Events>
    ? HTMLElement &
        Writable<Own> &
        Told<Own> &
        Listeners<Own, Events> &
        MethodsOf<Methods, Behind> &
        PropertyAccess<Writable<Own> & Told<Own>>
    : never;
