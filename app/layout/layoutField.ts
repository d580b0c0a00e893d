import type { Observable, ObservableArray } from 'kxs/kxobservable';

/** Plain value in a layout, or an observable if a record, a form or a script can change it. */
export type Changeable<T> = T | Observable<T>;

/** Maps an attribute of this record to an attribute of a related one. */
export interface KeyMapping {
  readonly sourceKey?: string;
  readonly targetKey?: string;
}

/** Options of a field in a layout, apart from its appearance. */
export interface FieldProps {
  /** The source key of the first entry is the attribute that a selector writes. */
  readonly fieldMapping?: readonly KeyMapping[];
  /** Child collection that contains the value. */
  readonly childName?: string;
  /** Object type that a selector offers, or that a many-to-many field shows. */
  readonly targetEntity?: string;
  readonly sourceKey?: string;
  readonly targetKey?: string;
  /** Attribute with the text that an avatar without a picture shows. */
  readonly titleFieldName?: string;
  readonly isLookup?: boolean;
  readonly selectorStyleType?: string;
  readonly hierarchical?: boolean;
  /** True if a tap on the field opens nothing. May be an expression. */
  readonly disableDrilldown?: boolean | string;
}

/** Adds the validation state of a field in a form. */
export interface FormFieldProps extends FieldProps {
  valid?: Observable<boolean>;
  touched?: Observable<boolean>;
  invalidMessage?: Observable<string>;
  /** Typed text that the input can't parse. Empty for any other text. The field keeps its previous value. */
  unreadable?: Observable<string>;
}

/** Properties of a field that depend on the record. They're created when the field is first filled. */
export interface FilledField {
  readonly name: string;
  /** Displayed text, or the value that a form edits. */
  value?: Observable<unknown>;
  /** Value as stored in the record. */
  rawValue?: Observable<unknown>;
  /** Key of the record that the field refers to. */
  link?: Observable<unknown>;
  displayType?: Observable<string>;
  labelClasses?: Observable<string>;
  valueClasses?: Observable<string>;
  iconClasses?: Observable<string>;
  /** True if the person doesn't want to be called at this number, or to get emails at this address. */
  dncFlag?: Observable<boolean>;
  ariaLabel?: Observable<unknown>;
  ariaRole?: Observable<string>;
  ariaHidden?: Observable<boolean>;
  avatarId?: unknown;
  imgValue?: Observable<string>;
  lovData?: ObservableArray<unknown>;
}

/** Describes the list of values that contains the meaning of the field's code. Selectors can have such a list, too. */
export interface ListPlan {
  readonly isLov?: boolean;
  /** True if another list of values depends on this field's value. */
  readonly isParentLov?: boolean;
  /** Attribute whose value selects the list. */
  readonly parentLovName?: string | undefined;
  /** Properties of the list's entries: `meaningAttribute` has the displayed text, `lookupAttribute` the code. */
  readonly meaningAttribute?: string;
  readonly lookupAttribute?: string;
  /** True if the field stays empty rather than showing a code whose list hasn't been loaded. */
  hidesUnknownCodes?: boolean;
  readonly nullable?: boolean;
}

/** Other attributes or texts that a field can show instead of its own value. */
export interface FieldReplacements {
  /** Attribute to show if the field's own value is empty. */
  readonly alternateFieldName?: string;
  /** Attribute to use if an avatar's own title is empty. */
  readonly alternateTitleFieldName?: string;
  /** Attribute to show instead of the field's own value. Ignored if the record has no value for this attribute. */
  readonly overriderFieldName?: string;
  readonly overriderFieldDisplayType?: string;
  /** True if the value can have a translation, with the key "objectType.value". */
  readonly useAlternateStringValue?: boolean;
}

/** Options of a field that opens a picker. */
interface PickerPlan {
  /** True if users can't change the attribute that a selector writes. */
  readonly selectorReadOnly?: boolean;
  /** True if users can also enter values that the picker doesn't offer. */
  readonly enabledFreeFormSelector?: boolean;
}

/**
 * Properties of a field that come from its layout and its attribute. The cards of all records share this object, so it
 * must never change.
 */
export interface FieldPlan extends ListPlan, FieldReplacements, PickerPlan {
  readonly name: string;
  /** Display type according to the layout and the attribute. */
  readonly rawDisplayType: string;
  readonly showLabel: boolean;
  readonly hidden: boolean;
  /** May be an expression. */
  readonly rendered?: boolean | string;
  readonly groupName?: string;
  readonly props?: FieldProps;
  /** True if scripts run when the user changes the value. */
  readonly hasScripts?: true;
  readonly label?: string | undefined;
  readonly mandatory?: boolean;
  readonly mandatoryInConversation?: boolean;
  readonly hasDefaultValueExpression?: boolean;
  readonly readonly?: boolean;
  /** Value of the attribute in new records. */
  readonly defaultValue?: unknown;
  /** Type of the attribute. */
  readonly type?: string;
  /** The server's name for the type: "Currency", "Percentage", "Checkbox", "Clob" ... */
  readonly attributeType?: string | undefined;
  readonly displayHeight?: string | undefined;
  /** Always more than 1. */
  readonly noOfLines?: number;
  /** Attribute with the currency code. */
  readonly currencyField?: string;
  /** Currency code of the record in a form. */
  currency?: string | undefined;
  /** Currency code of a child item's amount, if it isn't the company's. The item's form has no field for it. */
  foreignCurrency?: Observable<string | undefined>;
  readonly icon?: string;
  /** True if lists group their records by this field. */
  readonly bucketize?: boolean;
  /** True if the date is hardly ever in the future, or an expression that is true for such records. */
  readonly pastWhen?: true | string;
  /** The result of `pastWhen` for the record in a form. */
  isInPast?: boolean;
  /** True if the date is never in the past, or an expression that is true for such records. */
  readonly plannedWhen?: true | string;
  /** The result of `plannedWhen` for the record in a form. */
  isPlanned?: boolean;
  /** For the end of an appointment: the attribute with its start. */
  readonly startField?: string;
  /** Returns the value of `startField` for the record in a form. */
  getStart?: () => unknown;
  /** True if the value comes from related records, which arrive later. */
  readonly isM2MRelatedObjectField?: true;
}

/** Properties that depend on the current record, or that a form can change. */
type ChangeableProperties =
  'rawDisplayType' | 'hidden' | 'props' | 'mandatory' | 'readonly' | 'selectorReadOnly' | 'type' | 'icon';

/** Field on a card, on a record's page or in a form, with the values of the current record. */
export interface LayoutField extends Omit<FieldPlan, ChangeableProperties>, FilledField {
  rawDisplayType: string;
  hidden: Changeable<boolean>;
  props?: FormFieldProps;
  mandatory?: Changeable<boolean>;
  readonly?: Changeable<boolean>;
  selectorReadOnly?: Changeable<boolean>;
  /** In a filled avatar, "img" if it has a picture and "string" if it doesn't. */
  type?: Changeable<string>;
  icon?: Changeable<string>;
  /** Only set for attributes with a date and a time. True if only the date counts. */
  readonly dateOnly?: Observable<boolean>;
}

/** Option that is shown as selected before the record has its value. */
export interface PlaceholderChoice {
  readonly value: unknown;
  readonly label?: string;
}

/** Options that an address field gets as soon as the address format of its country is known. */
interface AddressFieldOptions {
  /** Searches for matching options while the user types. */
  onSearch?: ((event: CustomEvent) => void) | undefined;
  /** Search results that the user can choose from. */
  options?: ObservableArray<unknown>;
  /** True while a search is running. */
  isDataLoading?: Observable<boolean>;
  /** Property of the search results that is passed on together with the chosen option. */
  rowAttribute?: string;
  /** Option to show in place of a value that the record doesn't have yet. */
  changedValue?: ObservableArray<PlaceholderChoice>;
  /** Style of the options: countries with their flags, or other places. */
  componentStyle?: 'country' | 'other' | undefined;
  /** Kind of place that the field contains, such as "CITY". */
  GeographyType?: string | undefined;
  /** Higher numbers are smaller places. */
  GeographyLevel?: number | undefined;
}

/** Field in a form, including its validation state and the changes made by scripts. */
export interface FormField extends LayoutField, AddressFieldOptions {
  value: Observable<unknown>;
  displayType: Observable<string>;
  mandatory: Observable<boolean>;
  readonly: Observable<boolean>;
  hidden: Observable<boolean>;
  props: FormFieldProps & Required<Pick<FormFieldProps, 'valid' | 'touched' | 'invalidMessage' | 'unreadable'>>;
}
