import type { BindingMetadata, PropertyMetadata, ProvideMetadata } from './metadata.ts';

/**
 * Traits of a property that determine the types of options, props and elements, in addition to the type of its value.
 */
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
  /** Never set at run time. Carries types for the compiler. */
  declare readonly _types?: { readonly value: Value; readonly traits: Own };

  constructor(
    readonly metadata: PropertyMetadata,
    readonly getDefault?: () => unknown,
  ) {}

  /** Sets the default. */
  or(value: Value | null): Property<Value, Own> {
    return this.#with({ value });
  }

  /** Sets a default that is only known at run time, for example because the theme defines it. */
  orFrom(getDefault: () => Value | null): Property<Value, Own> {
    return new Property(this.metadata, getDefault);
  }

  /** Replaces the type of the value if the metadata can't fully express it. */
  as<Other>(): Property<Other, Own> {
    return new Property(this.metadata, this.getDefault);
  }

  /** Declares that the element changes the property itself. Two-way bindings write the change to the view model. */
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

  /**
   * Provides the value under this name to inner elements that consume it. `details` can contain a default and a
   * transformation.
   */
  provides(name: string, details: Omit<ProvideMetadata, 'name'> = {}): Property<Value, Own> {
    return this.#bind({ provide: [...(this.metadata.binding?.provide ?? []), { name, ...details }] });
  }

  /** For widgets: specifies the name of the option behind the property, if it differs. */
  asOption<const Name extends string>(name: Name): Property<Value, Own & { readonly option: Name }> {
    return this.#with({ extension: { ...this.metadata.extension, _OPTION: name } });
  }

  /**
   * For widgets on an inner element: stores the value on that element, not in an option. Pass "attribute" if browsers
   * have no property of this name.
   */
  onInnerElement(as?: 'attribute'): Property<Value, Own & { readonly inner: true }> {
    const extension = { _COPY_TO_INNER_ELEM: true, ...(as && { _ATTRIBUTE_ONLY: true }) };
    return this.#with({ extension: { ...this.metadata.extension, ...extension } });
  }

  /** For records: also checks the members when the whole record is set. */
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

/** One of several fixed texts. */
export function oneOf<const Names extends readonly string[]>(...names: Names): Property<Names[number]> {
  return new Property({ type: 'string', enumValues: names });
}

/** A record whose members can also be set individually, as in `length.max="5"`. */
export function record<Members extends Properties>(members: Members): Property<RecordOf<Members>> {
  return new Property({ type: 'object', properties: metadataOf(members) });
}

/** An object that is only used as a whole, such as a converter. */
export function object<Value extends object = object>(): Property<Value> {
  return new Property({ type: 'object' });
}

/** An array, such as `list(string)` or `list(object<Validator>())`. */
export function list<Item>(item: Property<Item>): Property<readonly Item[]> {
  return new Property({ type: `Array<${item.metadata.type ?? 'any'}>` });
}

/** A value of one of several types, such as `either(string, list(string))`. */
export function either<Options extends readonly Property[]>(...options: Options): Property<ValueOf<Options[number]>> {
  return new Property({ type: options.map(({ metadata }) => metadata.type ?? 'any').join('|') });
}

export function anything<Value = unknown>(): Property<Value> {
  return new Property({ type: 'any' });
}

/** A value that can't be written as text, such as a function. It can only come from an expression or from code. */
export function onlyBound<Value>(): Property<Value> {
  return new Property({});
}

export function metadataOf(properties: Properties): Readonly<Record<string, PropertyMetadata>> {
  return Object.fromEntries(Object.entries(properties).map(([name, { metadata }]) => [name, metadata]));
}
