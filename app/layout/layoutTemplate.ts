import type { Observable, ObservableArray } from 'kxs/kxobservable';
import type { ContextualAction } from './contextualAction.ts';
import type { FieldDefinition, SectionProps } from './definition.ts';
import type { FilledField, LayoutField } from './layoutField.ts';

/** Slots of a card. Fields in other places aren't shown. */
export const slotNames = [
  'avatarItem',
  'primaryItem',
  'primaryItemAlternative',
  'secondaryItem',
  'secondaryItemAlternative',
  'tertiaryItem',
  'tertiarySubItem',
  'quaternaryItem',
  'footerItem',
  'footerSubItem',
  'footer1Item',
  'footer2Item',
  'footer3Item',
  'primaryIndicator',
  'activeIndicatorItem',
  'phoneItem',
  'mobileItem',
  'emailItem',
  'typeItem',
  'iconItem',
  'addressItem',
  'widgetItem',
  'scoreItem',
  'tierItem',
  'custom1Item',
  'custom2Item',
  'functionItem',
] as const;

export type SlotName = (typeof slotNames)[number];

const slots: ReadonlySet<unknown> = new Set(slotNames);
export const isSlotName = (name: unknown): name is SlotName => slots.has(name);

type Slots = Partial<Record<Exclude<SlotName, 'iconItem'>, LayoutField>> & {
  /** In the first section of search results, this is the icon of the object type. */
  iconItem?: LayoutField | string;
};

/** Template for the cards of records, with fields in slots. */
export type CardTemplate = Slots & {
  /** Attribute that identifies a record. Undefined for company news. */
  readonly itemKey?: FilledField;
  /** Child collection that contains the card's records. */
  readonly child?: { readonly name: string };
  contextualActions?: ContextualAction[];
  /** True if a field shows related records, which arrive later. */
  readonly hasM2MRelatedFields?: true;
};

/**
 * Section with its fields one below the other, as a list of facts or as a form. Without fields, only `items` is set.
 */
export interface CollectionTemplate {
  readonly items: LayoutField[];
  readonly renderType?: 'collection';
  readonly itemKey?: FilledField;
  /** Only set for proposals. */
  readonly name?: string;
  contextualActions?: ContextualAction[];
}

interface Section {
  /** Code of the style: "mstyle" and three digits. */
  readonly templateType: string | undefined;
  isFavorite?: Observable<boolean>;
  /** Only in the first section of a list: its fields as defined in the layout. */
  fields?: readonly FieldDefinition[];
  contextualActions?: ContextualAction[];
}

export interface ChildFacts {
  readonly name: string;
  readonly label: string;
  readonly labelSingular: string;
  readonly isChild: true;
  readonly isAttachmentType: boolean;
  readonly props: SectionProps;
  readonly hidden: Observable<boolean>;
  count?: Observable<number | undefined>;
  /** True if the server has more items than it sent with the record. */
  isCutOff?: Observable<boolean>;
  isCreateEnabled?: Observable<boolean>;
}

/** Child collection shown as cards. Filling the section creates a card from the template for each child item. */
export interface ChildSection extends Section {
  readonly kind: 'child';
  readonly child: ChildFacts;
  readonly template: CardTemplate | CollectionTemplate;
  items?: ObservableArray<unknown>;
}

/** Child collection that users edit in the form of its parent record. */
export interface InlineChildSection extends Section {
  readonly kind: 'inlineChild';
  readonly child: ChildFacts & { readonly itemKey?: FilledField };
  readonly items: LayoutField[];
  readonly renderType?: 'collection';
}

/** News about the record's company. */
export type CompanyNewsSection = Section &
  Slots & {
    readonly kind: 'companyNews';
    readonly lumafact: {
      readonly name?: string | undefined;
      readonly label: string;
      readonly props: SectionProps;
      count?: Observable<number>;
    };
    items?: ObservableArray<unknown>;
  };

export interface ReportsSection extends Section {
  readonly kind: 'reports';
  readonly reports: { readonly label: string; readonly props: SectionProps };
  readonly reportConfigs: readonly unknown[];
}

export interface ActivityStreamSection extends Section {
  readonly kind: 'activityStream';
  readonly rendered: boolean | string | undefined;
}

/** Records of another type that are related to this one. */
export interface RelatedSection extends Section {
  readonly kind: 'related';
  readonly related: {
    /** Type of the related records. */
    readonly name: string;
    readonly props: SectionProps;
    readonly createAccess: boolean;
    label?: string;
    count?: Observable<number>;
    /** True while the count only includes the records on the device, which may not be all. */
    isCutOff?: Observable<boolean>;
    showCreate?: Observable<boolean>;
  };
  items?: ObservableArray<unknown>;
}

/** Counters about the record and its related data. */
export interface CountersSection extends Section {
  readonly kind: 'counters';
  readonly aggregation: true;
  fields: readonly FieldDefinition[];
  items?: ObservableArray<unknown>;
}

export type CardSection = Section & CardTemplate & { readonly kind: 'card' };
export type CollectionSection = Section & CollectionTemplate & { readonly kind: 'collection' };

export type FieldSetTemplate =
  | ChildSection
  | InlineChildSection
  | CompanyNewsSection
  | ReportsSection
  | ActivityStreamSection
  | RelatedSection
  | CountersSection
  | CardSection
  | CollectionSection;

/** Sections of a layout in their order, to be filled with a record's values. Every caller gets its own copy. */
export type LayoutTemplate = FieldSetTemplate[] & { layoutId?: string | undefined };

/** Returned instead of a layout if none matches. */
export type NoLayout = Readonly<Record<string, never>>;
