/** Declares the properties, events, methods and slots of an element. */
export interface ElementMetadata {
  readonly properties?: PropertiesMetadata;
  readonly events?: Readonly<Record<string, EventMetadata>>;
  readonly methods?: Readonly<Record<string, MethodMetadata>>;
  /** Slots by name. "" is the default slot. */
  readonly slots?: Readonly<Record<string, SlotMetadata>>;
  readonly extension?: ElementExtension;
}

export type PropertiesMetadata = Readonly<Record<string, PropertyMetadata>>;

export interface PropertyMetadata {
  /** Types of the value, separated by "|", such as "string", "number|null", "Array<object>". */
  readonly type?: string;
  readonly readOnly?: boolean;
  /** True if the element changes this property itself. Two-way expressions write the change to the view model. */
  readonly writeback?: boolean;
  readonly value?: unknown;
  readonly enumValues?: readonly string[];
  readonly properties?: PropertiesMetadata;
  readonly binding?: BindingMetadata;
  readonly extension?: PropertyExtension;
  /** True for properties that the framework adds, such as listener properties. */
  readonly _derived?: boolean;
  readonly _eventListener?: boolean;
  readonly _domListener?: boolean;
}

/** Links the property of an element to the widget behind it. */
export interface PropertyExtension {
  /** True if the value isn't a widget option, but an attribute of the inner element. */
  readonly _COPY_TO_INNER_ELEM?: boolean;
  /** True if browsers have no property for the inner element's attribute, or one with different values. */
  readonly _ATTRIBUTE_ONLY?: boolean;
  /** Name of the widget's option, if it differs from the property's name. */
  readonly _OPTION?: string;
  /** True if the members of a record are also checked when the whole record is set. */
  readonly _CHECK_MEMBERS?: boolean;
}

/** Passes values from an element to the elements inside it. */
export interface BindingMetadata {
  readonly provide?: readonly ProvideMetadata[];
  readonly consume?: { readonly name: string };
}

export interface ProvideMetadata {
  readonly name: string;
  readonly default?: unknown;
  /** Maps values of the property to provided values. Other values are provided unchanged. */
  readonly transform?: Readonly<Record<string, unknown>>;
}

export interface EventMetadata {
  readonly bubbles?: boolean;
  readonly cancelable?: boolean;
  readonly detail?: Readonly<Record<string, { readonly type?: string }>>;
}

export interface MethodMetadata {
  /** Name of the implementing method, if it differs. */
  readonly internalName?: string;
}

export interface SlotMetadata {
  readonly data?: Readonly<Record<string, { readonly type?: string }>>;
}

/** Inner elements that must be complete before the element around them is created. */
export type TrackChildren = 'none' | 'immediate' | 'nearestCustomElement';

export interface ElementExtension {
  readonly _TRACK_CHILDREN?: TrackChildren;
  readonly [key: string]: unknown;
}

/** Details of an element that its declaration may contain. */
export interface KnownExtension {
  readonly _TRACK_CHILDREN?: TrackChildren;
  /** True if the element shows and hides its children itself. They count as hidden until the element is created. */
  readonly _CONTROLS_SUBTREE_HIDDEN?: boolean;
  /** Tag of the inner element that the widget is created on, such as "input". */
  readonly _INNER_ELEM?: string;
  /** Attributes that are moved from the custom element to the inner one, whenever the page sets them. */
  readonly _GLOBAL_TRANSFER_ATTRS?: readonly string[];
  /** Additional attributes whose changes are reported to the widget. */
  readonly _WATCHED_ATTRS?: readonly string[];
  /** Global attributes whose values are passed to the component. */
  readonly _OBSERVED_GLOBAL_PROPS?: readonly string[];
  /** Property of a component that receives all slots that the metadata doesn't declare. */
  readonly _DYNAMIC_SLOT?: { readonly prop: string; readonly isTemplate?: boolean };
}
