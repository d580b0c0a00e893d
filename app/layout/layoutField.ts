import type { Observable, ObservableArray } from 'kxs/kxobservable';

/** Plain in a layout, and an observable where something changes it: a record, a form or a script. */
export type Changeable<T> = T | Observable<T>;

/** From an attribute of this record to one of the other record. */
export interface KeyMapping {
  readonly sourceKey?: string;
  readonly targetKey?: string;
}

/** What a layout says of a field beside its look. */
export interface FieldProps {
  /** The first entry's source is the attribute that a selector writes. */
  readonly fieldMapping?: readonly KeyMapping[];
  /** The child collection that the value comes from. */
  readonly childName?: string;
  /** The other object type that a selector chooses from, or that a many-to-many field shows. */
  readonly targetEntity?: string;
  readonly sourceKey?: string;
  readonly targetKey?: string;
  /** The attribute whose text stands for an avatar without a picture. */
  readonly titleFieldName?: string;
  readonly isLookup?: boolean;
  readonly selectorStyleType?: string;
  readonly hierarchical?: boolean;
  /** The field leads nowhere. May be an expression. */
  readonly disableDrilldown?: boolean | string;
}

/** Also whether a form accepts the field's value. */
export interface FormFieldProps extends FieldProps {
  valid?: Observable<boolean>;
  touched?: Observable<boolean>;
  invalidMessage?: Observable<string>;
  /** The user has written what the input can't read, and it says so. The value is still the one before. */
  unreadable?: Observable<boolean>;
}

/** What a record puts into a field. Each member is there from the first fill on. */
export interface FilledField {
  readonly name: string;
  /** What people read, or what a form edits. */
  value?: Observable<unknown>;
  /** As the record has it. */
  rawValue?: Observable<unknown>;
  /** Of a field that shows another record: the key of that one. */
  link?: Observable<unknown>;
  displayType?: Observable<string>;
  labelClasses?: Observable<string>;
  valueClasses?: Observable<string>;
  iconClasses?: Observable<string>;
  /** The person does not want to be called, or written to. */
  dncFlag?: Observable<boolean>;
  ariaLabel?: Observable<unknown>;
  ariaRole?: Observable<string>;
  ariaHidden?: Observable<boolean>;
  avatarId?: unknown;
  imgValue?: Observable<string>;
  lovData?: ObservableArray<unknown>;
}

/** Of a field whose value is a code: where the list is that explains it. A selector can have one, too. */
export interface ListPlan {
  readonly isLov?: boolean;
  /** Another list of values depends on this one's value. */
  readonly isParentLov?: boolean;
  /** The attribute whose value selects the list. */
  readonly parentLovName?: string | undefined;
  /** The members of the list's entries that hold what people read, and the code. */
  readonly meaningAttribute?: string;
  readonly lookupAttribute?: string;
  readonly nullable?: boolean;
}

/** Of a field that shows another attribute, or another text. */
export interface StandIns {
  /** Shown when the field's own value is empty. */
  readonly alternateFieldName?: string;
  /** Stands for an avatar whose own title is empty. */
  readonly alternateTitleFieldName?: string;
  /** Shown instead of the field's own value when it is not empty. */
  readonly overriderFieldName?: string;
  readonly overriderFieldDisplayType?: string;
  /** The value may have a translation: "objectType.value". */
  readonly useAlternateStringValue?: boolean;
}

/** Of a field that leads to a picker. */
interface PickerPlan {
  /** The attribute that a selector writes may not be changed. */
  readonly selectorReadOnly?: boolean;
  /** The field also takes what its picker does not offer. */
  readonly enabledFreeFormSelector?: boolean;
}

/** What the layout and the attribute say of a field. The cards of all records share one, which never changes. */
export interface FieldPlan extends ListPlan, StandIns, PickerPlan {
  readonly name: string;
  /** How the field is shown, as the layout and the attribute have it. */
  readonly rawDisplayType: string;
  readonly showLabel: boolean;
  readonly hidden: boolean;
  /** May be an expression. */
  readonly rendered?: boolean | string;
  readonly groupName?: string;
  readonly props?: FieldProps;
  /** Scripts run when the user changes its value. */
  readonly hasScripts?: true;
  readonly label?: string | undefined;
  readonly mandatory?: boolean;
  readonly mandatoryInConversation?: boolean;
  readonly hasDefaultValueExpression?: boolean;
  readonly readonly?: boolean;
  /** The attribute's type. */
  readonly type?: string;
  /** The server's own word: "Currency", "Percentage", "Checkbox", "Clob" ... */
  readonly attributeType?: string | undefined;
  readonly displayHeight?: string | undefined;
  /** Above 1. */
  readonly noOfLines?: number;
  /** The attribute that holds the currency's code. */
  readonly currencyField?: string;
  readonly icon?: string;
  /** Lists make groups of records by this field. */
  readonly bucketize?: boolean;
  /** The value comes from related records, which arrive later. */
  readonly isM2MRelatedObjectField?: true;
}

/** What the record at hand changes of the plan, or a form. */
type Changed = 'rawDisplayType' | 'hidden' | 'props' | 'mandatory' | 'readonly' | 'selectorReadOnly' | 'type' | 'icon';

/** A field on a card, on a record's page or in a form: its plan, and what the record at hand shows in it. */
export interface LayoutField extends Omit<FieldPlan, Changed>, FilledField {
  rawDisplayType: string;
  hidden: Changeable<boolean>;
  props?: FormFieldProps;
  mandatory?: Changeable<boolean>;
  readonly?: Changeable<boolean>;
  selectorReadOnly?: Changeable<boolean>;
  /** A filled avatar says here whether it has a picture: "img" or "string". */
  type?: Changeable<string>;
  icon?: Changeable<string>;
  /** On date-times. */
  readonly dateOnly?: Observable<boolean>;
}

/** A choice that is shown without being made. */
export interface ShownChoice {
  readonly value: unknown;
  readonly label?: string;
}

/** Of a field of an address, once the format of its country is known. */
interface PlaceSearched {
  /** Finds what to choose from while the user types. */
  onSearch?: ((event: CustomEvent) => void) | undefined;
  /** What was found. */
  options?: ObservableArray<unknown>;
  /** They are being looked for. */
  isDataLoading?: Observable<boolean>;
  /** The member of what was found that goes with the choice. */
  rowAttribute?: string;
  /** Shown in place of a value that the record does not have yet. */
  changedValue?: ObservableArray<ShownChoice>;
  /** How places are chosen: countries with their flags, or all others. */
  componentStyle?: 'country' | 'other' | undefined;
  /** The kind of place that the field names, such as "CITY". */
  GeographyType?: string | undefined;
  /** Higher numbers are smaller places. */
  GeographyLevel?: number | undefined;
}

/** A field in a form, with what the form and its scripts make of it. */
export interface FormField extends LayoutField, PlaceSearched {
  value: Observable<unknown>;
  displayType: Observable<string>;
  mandatory: Observable<boolean>;
  readonly: Observable<boolean>;
  hidden: Observable<boolean>;
  props: FormFieldProps & Required<Pick<FormFieldProps, 'valid' | 'touched' | 'invalidMessage' | 'unreadable'>>;
}
