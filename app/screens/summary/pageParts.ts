import { computed, type Observable, type ObservableArray, type ReadonlyObservable, unwrap } from 'kxs/kxobservable';
import type { LayoutField } from '../../layout/layoutField.ts';
import type { ChildSection, FieldSetTemplate } from '../../layout/layoutTemplate.ts';
import { isEmpty } from '../../templates/record.ts';
import { fieldsOf, isTemplateItem, type TemplateItem } from '../../templates/templateItem.ts';
import type { RelatedRecords } from './relatedRecords.ts';
import type { StripSubject } from './relation.ts';

/** So many facts say the most of a record. The others come when the user asks for more. */
const firstFacts = 4;

/** Facts one below the other. */
export interface FactsPart {
  readonly facts: ReadonlyObservable<readonly LayoutField[]>;
  readonly hasMore: ReadonlyObservable<boolean>;
}

/** Cards of what belongs to the record. */
export interface StripPart {
  readonly strip: StripSubject;
  readonly cards: ReadonlyObservable<readonly TemplateItem[]>;
  readonly cardType: string | undefined;
  readonly isShown: ReadonlyObservable<boolean>;
  /** Side by side, and not below each other. */
  readonly isRow: ReadonlyObservable<boolean>;
  readonly canCreate: ReadonlyObservable<boolean>;
}

export type PagePart = FactsPart | StripPart;

const hasValue = ({ value }: LayoutField) => !isEmpty(unwrap(value)) && unwrap(value) !== false;

export function makeFacts(fields: readonly LayoutField[], isCollapsed: Observable<boolean>): FactsPart {
  const filled = computed(() => fields.filter(hasValue));
  return {
    facts: computed(() => (isCollapsed.value ? filled.value.slice(0, firstFacts) : filled.value)),
    hasMore: computed(() => filled.value.length > firstFacts),
  };
}

/** These say what they have to say in a narrow card. Others need the whole width. */
const narrowCards: readonly (string | undefined)[] = ['mstyle101', 'mstyle105', 'mstyle110', 'mstyle114'];

function makeStrip(
  strip: StripSubject,
  cards: ReadonlyObservable<readonly TemplateItem[]>,
  cardType: string | undefined,
  canCreate: ReadonlyObservable<boolean>,
  isAwaited?: ReadonlyObservable<boolean>,
): StripPart {
  return {
    strip,
    cards,
    cardType,
    canCreate,
    isShown: computed(() => !isAwaited?.value && (cards.value.length > 0 || canCreate.value)),
    // Without cards, only the other kind of strip offers to create one.
    isRow: computed(() => narrowCards.includes(cardType) && cards.value.length > 0),
  };
}

export function makeChildStrip(
  { child, items, templateType }: ChildSection,
  mayChange: Observable<boolean>,
): StripPart {
  const list: ObservableArray<unknown> | undefined = items;
  const cards = computed(() => (list?.value ?? []).filter(isTemplateItem));
  const canCreate = computed(() => mayChange.value && Boolean(child.isCreateEnabled?.value));
  return makeStrip(child, cards, templateType, canCreate);
}

export function makeRelatedStrip({ section, cards, cardType, isAwaited }: RelatedRecords): StripPart {
  const { related } = section;
  const canCreate = computed(() => related.showCreate?.value ?? related.createAccess);
  return makeStrip(related, cards.items, cardType, canCreate, isAwaited);
}

/** The page below its head, in the order of the layout. */
export function makeParts(
  sections: readonly FieldSetTemplate[],
  related: readonly RelatedRecords[],
  isCollapsed: Observable<boolean>,
  mayChange: Observable<boolean>,
): readonly PagePart[] {
  return sections.flatMap((section): readonly PagePart[] => {
    switch (section.kind) {
      case 'child':
        return [makeChildStrip(section, mayChange)];
      case 'related':
        return related.filter((records) => records.section === section).map(makeRelatedStrip);
      case 'card':
      case 'collection':
        return [makeFacts(fieldsOf(section), isCollapsed)];
      default:
        return [];
    }
  });
}
