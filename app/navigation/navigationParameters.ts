/** How the fields of one record fill those of another. */
export interface FieldPair {
  readonly sourceKey: string;
  readonly targetKey: string;
}

export interface RelationProps {
  /** "M2M" when the child items join the record with others. */
  readonly relationship?: string;
  /** The type of those others. */
  readonly targetEntity?: string;
  /** The collection of the record that holds the child items. */
  readonly childName?: string;
  readonly fieldMapping?: readonly FieldPair[];
  readonly [name: string]: unknown;
}

/** An entry of a record's layout that stands for records related to it. */
export interface RelatedObject {
  readonly name: string;
  readonly props?: RelationProps;
  readonly [name: string]: unknown;
}

export interface ItemKey {
  readonly name: string;
  readonly value: unknown;
}

/** An entry of a record's layout that stands for one of its child collections, and for one item of that. */
export interface ChildObject extends RelatedObject {
  /** "create" or "edit" opens the item in a form. */
  readonly type?: string;
  readonly itemKey?: ItemKey;
  /** The record itself is being edited, and saves the item. */
  readonly isParentEdit?: boolean;
  /** What the assistant began. */
  readonly botActionType?: string;
  readonly isAttachmentType?: boolean;
}

/** What an action needs beside an object's name and a record. Which of these, its target says. */
export interface NavigationParameters {
  readonly childObject?: ChildObject;
  readonly relatedObject?: RelatedObject;
  readonly reportObject?: unknown;
  readonly lumafactObject?: unknown;
  readonly salesSuggestionsObject?: unknown;
  /** For the screen alone. */
  readonly contextParams?: Readonly<Record<string, unknown>>;
  readonly queryParams?: Readonly<Record<string, unknown>>;
  readonly key?: unknown;
  readonly mode?: string;
  readonly hierarchical?: boolean;
  readonly parentObjectName?: string;
  readonly parentStateId?: string;
  readonly filterItems?: unknown;
  readonly homecard?: unknown;
  readonly header?: string;
  readonly fileUrls?: readonly unknown[];
  readonly child?: unknown;
  readonly biReportStatePath?: unknown;
  readonly configuredReports?: unknown;
  readonly reportMetadata?: { readonly objectResource?: string; readonly reportFilters?: unknown };
  readonly summaryRow?: unknown;
  readonly outbound?: unknown;
  readonly type?: unknown;
  readonly [name: string]: unknown;
}
