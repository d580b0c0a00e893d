import { computed, type Observable, observable, type ReadonlyObservable, unwrap } from 'kxs/kxobservable';
import { util } from 'vkcore';
import { say } from '../../i18n/recordSummary.ts';
import { FeedsService } from '../../kestrix-composites/kx-vkm/activity-stream/feed/feedsService.ts';
import type { StripLack, StripTitle } from '../../kestrix-composites/kx-vkm/card-strip/index.ts';
import type { LayoutField } from '../../layout/layoutField.ts';
import type { ChildSection, CompanyNewsSection, FieldSetTemplate } from '../../layout/layoutTemplate.ts';
import { templateCodes } from '../../layout/templateCodes.ts';
import type { StripSubject } from '../../records/relation.ts';
import { isFieldSetToBeRendered } from '../../templates/fill/conditions.ts';
import { isEmpty } from '../../templates/record.ts';
import { fieldsOf, isTemplateItem, type TemplateItem } from '../../templates/templateItem.ts';
import { isFlagOff, showFlagAsText } from '../../templates/values/flagFacts.ts';
import type { Advice } from './advice.ts';
import type { LoadState } from './partLoadState.ts';
import type { Proposal } from './proposal.ts';
import type { RelatedRecords } from './relatedRecords.ts';
import type { SummaryReports } from './reports.ts';

/** Number of fields to show at first. The others are shown when the user asks for more. */
const firstFactCount = 4;

/** Fields of the record, one below the other. */
export interface FactsPart {
  readonly facts: ReadonlyObservable<readonly LayoutField[]>;
  readonly hasMore: ReadonlyObservable<boolean>;
}

/** Cards for items of the record, or for related records. */
export interface StripPart {
  readonly strip: StripSubject;
  readonly cards: ReadonlyObservable<readonly TemplateItem[]>;
  readonly cardType: string | undefined;
  readonly isAwaited: ReadonlyObservable<boolean>;
  /** Why the contents are unknown. Empty if they are known. */
  readonly missingReason: ReadonlyObservable<StripLack>;
  readonly isShown: ReadonlyObservable<boolean>;
  /** True if the cards are next to each other, not below each other. */
  readonly isRow: ReadonlyObservable<boolean>;
  readonly canCreate: ReadonlyObservable<boolean>;
}

/** The objectives of an activity. */
export interface ObjectivesPart {
  readonly objectives: ReadonlyObservable<readonly TemplateItem[]>;
  readonly title: StripTitle;
}

export interface NewsPart {
  readonly isAwaited: ReadonlyObservable<boolean>;
  readonly news: CompanyNewsSection['lumafact'];
  readonly cards: ReadonlyObservable<readonly TemplateItem[]>;
}

export interface ReportsPart {
  readonly isAwaited: ReadonlyObservable<boolean>;
  readonly reports: SummaryReports;
}

/** The document of a sales order. */
export interface ProposalPart {
  readonly proposal: Proposal;
}

/** A link to another screen. `entry` is its text. */
export interface EntryPart {
  readonly entry: string;
  readonly isShown: ReadonlyObservable<boolean>;
}

/** Suggestions that have arrived too late to be shown in the head. */
export interface AdvicePart {
  readonly isAwaited: ReadonlyObservable<boolean>;
  readonly advice: Advice;
}

export type PagePart =
  FactsPart | StripPart | ObjectivesPart | NewsPart | ReportsPart | ProposalPart | EntryPart | AdvicePart;

const hasValue = ({ value }: LayoutField) => !isEmpty(unwrap(value));

function makeFacts(fields: readonly LayoutField[], isCollapsed: Observable<boolean>): FactsPart {
  const filled = computed(() => fields.filter(hasValue));
  // Flags that are on say more about a record than those that are off.
  const getFirstFields = () =>
    [...filled.value.filter((field) => !isFlagOff(field)), ...filled.value.filter(isFlagOff)].slice(0, firstFactCount);
  return {
    facts: computed(() => (isCollapsed.value ? getFirstFields() : filled.value).map(showFlagAsText)),
    hasMore: computed(() => filled.value.length > firstFactCount),
  };
}

/** Types of cards that fit into a narrow column. Others need the full width. */
const narrowCards: readonly (string | undefined)[] = ['mstyle101', 'mstyle105', 'mstyle114'];

function makeStrip(
  strip: StripSubject,
  cards: ReadonlyObservable<readonly TemplateItem[]>,
  cardType: string | undefined,
  canCreate: ReadonlyObservable<boolean>,
  { isAwaited, missingReason }: LoadState,
): StripPart {
  return {
    strip,
    cards,
    cardType,
    canCreate,
    isAwaited,
    missingReason,
    isShown: computed(
      () => !isAwaited.value && (cards.value.length > 0 || canCreate.value || missingReason.value !== ''),
    ),
    // An empty strip is vertical, because only vertical strips have a button that creates a card.
    isRow: computed(() => narrowCards.includes(cardType) && cards.value.length > 0),
  };
}

const cardsIn = ({ items }: Pick<ChildSection, 'items'>) => computed(() => (items?.value ?? []).filter(isTemplateItem));

function makeChildPart(section: ChildSection, { mayChange, itemLoadState }: PageSource): StripPart | ObjectivesPart {
  const { child, templateType } = section;
  const cards = cardsIn(section);
  if (child.name === 'ActivityObjectives') return { objectives: cards, title: child };
  const canCreate = computed(() => mayChange.value && Boolean(child.isCreateEnabled?.value));
  // The count is undefined if the device has loaded the record without its items.
  const isKnown = computed(() => child.count?.value !== undefined);
  return makeStrip(child, cards, templateType, canCreate, {
    isAwaited: computed(() => itemLoadState.isAwaited.value && cards.value.length === 0),
    missingReason: computed(() => (isKnown.value ? '' : itemLoadState.missingReason.value)),
  });
}

export function makeRelatedStrip({ section, cards, cardType, isCreatable, loadState }: RelatedRecords): StripPart {
  const { related } = section;
  const canCreate = computed(() => isCreatable && (related.showCreate?.value ?? related.createAccess));
  return makeStrip(related, cards.items, cardType, canCreate, loadState);
}

/**
 * Creates a link to the activity stream. Hides the link if the server has no feeds. Offline, that's unknown, so the
 * link stays.
 */
function makeStreamEntry(): EntryPart {
  const isShown = observable(true);
  void FeedsService.getInstance()
    .find()
    .then((isFound) => {
      isShown.value = isFound || util.Utility.isOffline();
    });
  return { entry: say('summary.ACTIVITY_STREAM'), isShown };
}

export const isEmptyStrip = (part: PagePart) =>
  'strip' in part && part.cards.value.length === 0 && part.missingReason.value === '';

/** Moves empty strips, where the user can create something, below all other parts. */
export const moveEmptyStripsLast = (parts: readonly PagePart[]): readonly PagePart[] => [
  ...parts.filter((part) => !isEmptyStrip(part)),
  ...parts.filter(isEmptyStrip),
];

/** Data for the page of a record. */
export interface PageSource {
  readonly related: readonly RelatedRecords[];
  readonly reports: SummaryReports | undefined;
  readonly proposal: Proposal | undefined;
  readonly advice: Advice;
  readonly isNewsAwaited: ReadonlyObservable<boolean>;
  readonly isCollapsed: Observable<boolean>;
  /** True if the user may change the record. */
  readonly mayChange: Observable<boolean>;
  /** State of the record's child collections, which are loaded with the record. */
  readonly itemLoadState: LoadState;
  readonly row: Parameters<typeof isFieldSetToBeRendered>[1];
}

function makePart(section: FieldSetTemplate, source: PageSource): readonly PagePart[] {
  const { related, reports, proposal, isCollapsed, row } = source;
  switch (section.kind) {
    case 'child':
      return [makeChildPart(section, source)];
    case 'related':
      return related.filter((records) => records.section === section).map(makeRelatedStrip);
    case 'companyNews':
      return [{ news: section.lumafact, cards: cardsIn(section), isAwaited: source.isNewsAwaited }];
    case 'reports':
      return reports?.configs.length ? [{ reports, isAwaited: reports.isAwaited }] : [];
    case 'activityStream':
      return isFieldSetToBeRendered(section, row) ? [makeStreamEntry()] : [];
    case 'card':
    case 'collection':
      if (section.templateType === templateCodes.proposal) return proposal ? [{ proposal }] : [];
      return section.templateType === templateCodes.recurrence ? [] : [makeFacts(fieldsOf(section), isCollapsed)];
    default:
      return [];
  }
}

/** Creates the parts below the head, in the order of the layout. */
export const makeParts = (sections: readonly FieldSetTemplate[], source: PageSource): readonly PagePart[] => [
  ...sections.flatMap((section) => makePart(section, source)),
  { advice: source.advice, isAwaited: source.advice.isAwaited },
];
