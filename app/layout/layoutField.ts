import type { Observable, ObservableArray } from 'kxs/kxobservable';

/** Plain until a form makes an observable of it, so that screens and scripts can change it. */
export type Changeable<T> = T | Observable<T>;

/** From an attribute of this record to one of the other record. */
export interface KeyMapping {
  readonly sourceKey?: string;
  readonly targetKey?: string;
}

/** What a layout says of a field beside its look, and whether a form accepts its value. */
export interface FormFieldProps {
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
  valid?: Observable<boolean>;
  touched?: Observable<boolean>;
  invalidMessage?: Observable<string>;
}

/** What a record puts into a field. Each member is there from the first fill on. */
export interface FilledField {
  readonly name: string;
  /** What people read, or what a form edits. */
  value?: Observable<unknown>;
  /** As the record has it. */
  rawValue?: Observable<unknown>;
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

/** A field on a card, on a record's page or in a form: what its layout fixes, and what the record at hand adds. */
export interface LayoutField extends FilledField {
  /** How the field is shown, as the layout and the attribute have it. */
  rawDisplayType: string;
  readonly showLabel: boolean;
  hidden: Changeable<boolean>;
  /** May be an expression. */
  readonly rendered?: boolean | string;
  readonly groupName?: string;
  props?: FormFieldProps;
  /** Scripts run when the user changes its value. */
  readonly hasScripts?: true;
  readonly label?: string | undefined;
  mandatory?: Changeable<boolean>;
  readonly mandatoryInConversation?: boolean;
  readonly hasDefaultValueExpression?: boolean;
  readonly?: Changeable<boolean>;
  /** The attribute that a selector writes may not be changed. */
  selectorReadOnly?: Changeable<boolean>;
  /** The attribute's type. A filled avatar says here whether it has a picture: "img" or "string". */
  type?: Changeable<string>;
  /** The server's own word: "Currency", "Percentage", "Checkbox", "Clob" ... */
  readonly attributeType?: string | undefined;
  readonly displayHeight?: string | undefined;
  /** Above 1. */
  readonly noOfLines?: number;
  readonly isLov?: boolean;
  /** Another list of values depends on this one's value. */
  readonly isParentLov?: boolean;
  /** The attribute whose value selects the list. */
  readonly parentLovName?: string | undefined;
  /** The members of the list's entries that hold what people read, and the code. */
  readonly meaningAttribute?: string;
  readonly lookupAttribute?: string;
  readonly nullable?: boolean;
  /** On date-times. */
  readonly dateOnly?: Observable<boolean>;
  /** The attribute that holds the currency's code. */
  readonly currencyField?: string;
  /** Shown when the field's own value is empty. */
  readonly alternateFieldName?: string;
  readonly alternateTitleFieldName?: string;
  /** Shown instead of the field's own value when it is not empty. */
  readonly overriderFieldName?: string;
  readonly overriderFieldDisplayType?: string;
  /** The value may have a translation: "objectType.value". */
  readonly useAlternateStringValue?: boolean;
  icon?: Changeable<string>;
  /** The field also takes what its picker does not offer. */
  readonly enabledFreeFormSelector?: boolean;
  /** Lists make groups of records by this field. */
  readonly bucketize?: boolean;
  /** The value comes from related records, which arrive later. */
  readonly isM2MRelatedObjectField?: true;
}
