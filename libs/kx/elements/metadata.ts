/** What an element tells about itself: from it come its properties, attributes, events and methods. */
export interface ElementMetadata {
  readonly properties?: PropertiesMetadata;
  readonly events?: Readonly<Record<string, EventMetadata>>;
  readonly methods?: Readonly<Record<string, MethodMetadata>>;
  /** By slot name, "" for the default slot. */
  readonly slots?: Readonly<Record<string, SlotMetadata>>;
  readonly extension?: ElementExtension;
}

export type PropertiesMetadata = Readonly<Record<string, PropertyMetadata>>;

export interface PropertyMetadata {
  /** Types that the value may have, divided by "|", such as "string", "number|null", "Array<object>". */
  readonly type?: string;
  readonly readOnly?: boolean;
  /** The element changes this property by itself, and two-way expressions carry the change into the view model. */
  readonly writeback?: boolean;
  readonly value?: unknown;
  readonly enumValues?: readonly string[];
  readonly properties?: PropertiesMetadata;
  readonly binding?: BindingMetadata;
  /** Added by the framework: no property of the component's own, such as a listener property. */
  readonly _derived?: boolean;
  readonly _eventListener?: boolean;
  readonly _domListener?: boolean;
}

/** How a value travels between an element and those inside it. */
export interface BindingMetadata {
  readonly provide?: readonly ProvideMetadata[];
  readonly consume?: { readonly name: string };
}

export interface ProvideMetadata {
  readonly name: string;
  readonly default?: unknown;
  /** From a value of the property to the value that is provided; others pass unchanged. */
  readonly transform?: Readonly<Record<string, unknown>>;
}

export interface EventMetadata {
  readonly bubbles?: boolean;
  readonly cancelable?: boolean;
  readonly detail?: Readonly<Record<string, { readonly type?: string }>>;
}

export interface MethodMetadata {
  /** Name of the operation behind the method, when it is another one. */
  readonly internalName?: string;
}

export interface SlotMetadata {
  readonly data?: Readonly<Record<string, { readonly type?: string }>>;
}

/** Which elements inside this one have to be complete before it is created. */
export type TrackChildren = 'none' | 'immediate' | 'nearestCustomElement';

export interface ElementExtension {
  readonly _TRACK_CHILDREN?: TrackChildren;
  readonly [key: string]: unknown;
}
