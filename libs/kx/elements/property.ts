import type { BindingMetadata, PropertyMetadata, ProvideMetadata } from './metadata.ts';

/** What types follow from a property besides that of its value. */
interface Traits {
  readonly writeback?: true;
  readonly readOnly?: true;
  readonly inner?: true;
  readonly option?: string;
}

/**
 * One property of an element: its type, its default and everything else that its metadata holds. Each method returns a
 * new property, so that one declaration can be shared and refined.
 */
export class Property<Value = unknown, Own extends Traits = Traits> {
  /** Only for the compiler, which reads the types from here. */
  declare readonly _types?: { readonly value: Value; readonly traits: Own };

  constructor(
    readonly metadata: PropertyMetadata,
    readonly getDefault?: () => unknown,
  ) {}

  /** The value that the property has until it is set. */
  or(value: Value | null): Property<Value, Own> {
    return this.#with({ value });
  }

  /** The same for a default that only the running page knows, such as one of its theme. */
  orFrom(getDefault: () => Value | null): Property<Value, Own> {
    return new Property(this.metadata, getDefault);
  }

  /** Has the compiler take the values for another type, where the metadata cannot say all of it. */
  as<Other>(): Property<Other, Own> {
    return new Property(this.metadata, this.getDefault);
  }

  /** The element changes the property by itself, and two-way expressions carry the change into the view model. */
  writeback(): Property<Value, Own & { readonly writeback: true }> {
    return this.#with({ writeback: true });
  }

  /** Only the element writes it. */
  readOnly(): Property<Value, Own & { readonly readOnly: true }> {
    return this.#with({ readOnly: true });
  }

  /** Takes its value from an element around it that provides one under this name, until the page sets another. */
  consumes(name: string): Property<Value, Own> {
    return this.#bind({ consume: { name } });
  }

  /** Hands its value, or what `transform` makes of it, to elements inside that consume the name. */
  provides(name: string, details: Omit<ProvideMetadata, 'name'> = {}): Property<Value, Own> {
    return this.#bind({ provide: [...(this.metadata.binding?.provide ?? []), { name, ...details }] });
  }

  /** For widgets: the name of the option behind the property, where it is another one. */
  asOption<const Name extends string>(name: Name): Property<Value, Own & { readonly option: Name }> {
    return this.#with({ extension: { ...this.metadata.extension, _OPTION: name } });
  }

  /**
   * For widgets on an inner element: no option, but a property of that element. "attribute" is for those that browsers
   * know only as an attribute.
   */
  onInnerElement(as?: 'attribute'): Property<Value, Own & { readonly inner: true }> {
    const extension = { _COPY_TO_INNER_ELEM: true, ...(as && { _ATTRIBUTE_ONLY: true }) };
    return this.#with({ extension: { ...this.metadata.extension, ...extension } });
  }

  #bind(binding: BindingMetadata): Property<Value, Own> {
    return this.#with({ binding: { ...this.metadata.binding, ...binding } });
  }

  #with<Refined extends Traits>(metadata: PropertyMetadata): Property<Value, Refined> {
    return new Property({ ...this.metadata, ...metadata }, this.getDefault);
  }
}

export type Properties = Readonly<Record<string, Property>>;

export type ValueOf<Declared> = Declared extends Property<infer Value> ? Value : never;

/** Every member of a record can be left out or be null. */
export type RecordOf<Members extends Properties> = {
  readonly [Name in keyof Members]?: ValueOf<Members[Name]> | null;
};

export const string = new Property<string>({ type: 'string' });
export const number = new Property<number>({ type: 'number' });
export const boolean = new Property<boolean>({ type: 'boolean' });

/** One of these texts. */
export function oneOf<const Names extends readonly string[]>(...names: Names): Property<Names[number]> {
  return new Property({ type: 'string', enumValues: names });
}

/** A record whose members pages can set one by one: `length.max`, or `length.max="5"` as an attribute. */
export function record<Members extends Properties>(members: Members): Property<RecordOf<Members>> {
  return new Property({ type: 'object', properties: metadataOf(members) });
}

/** An object that is only passed on as a whole, such as a converter. */
export function object<Value extends object = object>(): Property<Value> {
  return new Property({ type: 'object' });
}

/** `list(string)`, `list(object<Validator>())`. */
export function list<Item>(item: Property<Item>): Property<readonly Item[]> {
  return new Property({ type: `Array<${item.metadata.type ?? 'any'}>` });
}

/** `either(string, list(string))`. */
export function either<Options extends readonly Property[]>(...options: Options): Property<ValueOf<Options[number]>> {
  return new Property({ type: options.map(({ metadata }) => metadata.type ?? 'any').join('|') });
}

export function anything<Value = unknown>(): Property<Value> {
  return new Property({ type: 'any' });
}

/** What no attribute can say as text: a function, for example. It comes from an expression or from code. */
export function onlyBound<Value>(): Property<Value> {
  return new Property({});
}

export function metadataOf(properties: Properties): Readonly<Record<string, PropertyMetadata>> {
  return Object.fromEntries(Object.entries(properties).map(([name, { metadata }]) => [name, metadata]));
}
