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
  readonly extension?: PropertyExtension;
  /** Added by the framework: no property of the component's own, such as a listener property. */
  readonly _derived?: boolean;
  readonly _eventListener?: boolean;
  readonly _domListener?: boolean;
}

/** Links the property of an element to the widget behind it. */
export interface PropertyExtension {
  /** No option of the widget: the value lives in the attribute of this name on the inner element. */
  readonly _COPY_TO_INNER_ELEM?: boolean;
  /** Browsers have no property for that attribute, or one with other values. */
  readonly _ATTRIBUTE_ONLY?: boolean;
  /** The widget's name for the property, where it is another one. */
  readonly _OPTION?: string;
  /** The members of a record are checked also when all of it is set at once. */
  readonly _CHECK_MEMBERS?: boolean;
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

/** Details of an element that its declaration may contain. */
export interface KnownExtension {
  readonly _TRACK_CHILDREN?: TrackChildren;
  /** The element shows and hides its children by itself; until it is created, they count as hidden. */
  readonly _CONTROLS_SUBTREE_HIDDEN?: boolean;
  /** Tag of an element inside the custom one that the widget stands on, such as "input". */
  readonly _INNER_ELEM?: string;
  /** Attributes that move from the custom element to the inner one, whenever the page sets them. */
  readonly _GLOBAL_TRANSFER_ATTRS?: readonly string[];
  /** Further attributes whose changes the widget is told of. */
  readonly _WATCHED_ATTRS?: readonly string[];
  /** Attributes that every element has and of which a component gets the value. */
  readonly _OBSERVED_GLOBAL_PROPS?: readonly string[];
  /** One property of a component for all slots that the metadata does not name. */
  readonly _DYNAMIC_SLOT?: { readonly prop: string; readonly isTemplate?: boolean };
}
