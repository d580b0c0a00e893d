import type { Observable, ObservableArray } from 'kxs/kxobservable';
import type { ContextualAction } from './contextualAction.ts';
import type { FieldDefinition, SectionProps } from './definition.ts';
import type { FilledField, LayoutField } from './layoutField.ts';

/** The places of a card. What a layout puts elsewhere is not shown. */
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
  /** On the first section for search results, the object type's icon itself. */
  iconItem?: LayoutField | string;
};

/** Fields in places: what the cards of records are made from. */
export type CardTemplate = Slots & {
  /** The attribute that tells records apart. Undefined for news, which have none. */
  readonly itemKey?: FilledField;
  /** The child collection that the card's records belong to. */
  readonly child?: { readonly name: string };
  contextualActions?: ContextualAction[];
  /** A field waits for related records. */
  readonly hasM2MRelatedFields?: true;
};

/** Fields one below the other: facts, or a form. Without any field, the list is all there is. */
export interface CollectionTemplate {
  readonly items: LayoutField[];
  readonly renderType?: 'collection';
  readonly itemKey?: FilledField;
  /** Of a section for proposals. */
  readonly name?: string;
  contextualActions?: ContextualAction[];
}

interface Section {
  /** The style's code: "mstyle" and three digits. */
  readonly templateType: string | undefined;
  isFavorite?: Observable<boolean>;
  /** On the first section of a list, its fields as the layout names them. */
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
  /** The server has more items than came with the record. */
  isCutOff?: Observable<boolean>;
  isCreateEnabled?: Observable<boolean>;
}

/** A child collection as cards. Filling makes one from the template for each child. */
export interface ChildSection extends Section {
  readonly kind: 'child';
  readonly child: ChildFacts;
  readonly template: CardTemplate | CollectionTemplate;
  items?: ObservableArray<unknown>;
}

/** A child collection that is edited in the form of its record. */
export interface InlineChildSection extends Section {
  readonly kind: 'inlineChild';
  readonly child: ChildFacts & { readonly itemKey?: FilledField };
  readonly items: LayoutField[];
  readonly renderType?: 'collection';
}

/** News of the record's company. */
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

/** Records of another type that belong to this one. */
export interface RelatedSection extends Section {
  readonly kind: 'related';
  readonly related: {
    /** The other object type. */
    readonly name: string;
    readonly props: SectionProps;
    readonly createAccess: boolean;
    label?: string;
    count?: Observable<number>;
    showCreate?: Observable<boolean>;
  };
  items?: ObservableArray<unknown>;
}

/** Numbers about the record and what belongs to it. */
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

/** The sections in their order, to be filled with a record's values. Every caller gets its own. */
export type LayoutTemplate = FieldSetTemplate[] & { layoutId?: string | undefined };

/** What stands for a layout where none applies. */
export type NoLayout = Readonly<Record<string, never>>;
