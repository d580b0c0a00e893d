import type { BindingMetadata, PropertyMetadata, ProvideMetadata } from './metadata.ts';

/** What the types of options, props and elements depend on, besides the type of the value. */
interface Traits {
  readonly writeback?: true;
  readonly readOnly?: true;
  readonly inner?: true;
  readonly option?: string;
}

/**
 * Declares one property of an element: its type, its default and everything else in its metadata. Each method returns a
 * new declaration, so a common one can be shared and refined.
 */
export class Property<Value = unknown, Own extends Traits = Traits> {
  /** Never there at run time: it carries the types. */
  declare readonly _types?: { readonly value: Value; readonly traits: Own };

  constructor(
    readonly metadata: PropertyMetadata,
    readonly getDefault?: () => unknown,
  ) {}

  /** Sets the default. */
  or(value: Value | null): Property<Value, Own> {
    return this.#with({ value });
  }

  /** Sets a default that is only known at run time, such as one that the theme decides. */
  orFrom(getDefault: () => Value | null): Property<Value, Own> {
    return new Property(this.metadata, getDefault);
  }

  /** Replaces the type of the value where the metadata cannot express all of it. */
  as<Other>(): Property<Other, Own> {
    return new Property(this.metadata, this.getDefault);
  }

  /** The element changes the property itself, and two-way bindings carry the change into the view model. */
  writeback(): Property<Value, Own & { readonly writeback: true }> {
    return this.#with({ writeback: true });
  }

  /** Only the element itself may write the property. */
  readOnly(): Property<Value, Own & { readonly readOnly: true }> {
    return this.#with({ readOnly: true });
  }

  /** Defaults to the value that an enclosing element provides under this name. */
  consumes(name: string): Property<Value, Own> {
    return this.#bind({ consume: { name } });
  }

  /** Provides the value, transformed if `transform` says so, to the elements inside that consume this name. */
  provides(name: string, details: Omit<ProvideMetadata, 'name'> = {}): Property<Value, Own> {
    return this.#bind({ provide: [...(this.metadata.binding?.provide ?? []), { name, ...details }] });
  }

  /** For widgets: names the option behind the property if it is called something else. */
  asOption<const Name extends string>(name: Name): Property<Value, Own & { readonly option: Name }> {
    return this.#with({ extension: { ...this.metadata.extension, _OPTION: name } });
  }

  /**
   * For widgets on an inner element: the value belongs to that element and is not an option. Pass "attribute" if browsers
   * have no property of this name.
   */
  onInnerElement(as?: 'attribute'): Property<Value, Own & { readonly inner: true }> {
    const extension = { _COPY_TO_INNER_ELEM: true, ...(as && { _ATTRIBUTE_ONLY: true }) };
    return this.#with({ extension: { ...this.metadata.extension, ...extension } });
  }

  /** For records: checks their members also when all of them are set at once. */
  strictly(): Property<Value, Own> {
    return this.#with({ extension: { ...this.metadata.extension, _CHECK_MEMBERS: true } });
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

/** Members of a record are optional and may be null. */
export type RecordOf<Members extends Properties> = {
  readonly [Name in keyof Members]?: ValueOf<Members[Name]> | null;
};

export const string = new Property<string>({ type: 'string' });
export const number = new Property<number>({ type: 'number' });
export const boolean = new Property<boolean>({ type: 'boolean' });

/** A choice of fixed texts. */
export function oneOf<const Names extends readonly string[]>(...names: Names): Property<Names[number]> {
  return new Property({ type: 'string', enumValues: names });
}

/** A record whose members can be set one by one, as in `length.max="5"`. */
export function record<Members extends Properties>(members: Members): Property<RecordOf<Members>> {
  return new Property({ type: 'object', properties: metadataOf(members) });
}

/** An object that is only used as a whole, such as a converter. */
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

/** A value without a text form, such as a function. It can only come from an expression or from code. */
export function onlyBound<Value>(): Property<Value> {
  return new Property({});
}

export function metadataOf(properties: Properties): Readonly<Record<string, PropertyMetadata>> {
  return Object.fromEntries(Object.entries(properties).map(([name, { metadata }]) => [name, metadata]));
}
