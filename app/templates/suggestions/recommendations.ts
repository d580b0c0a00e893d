/*
 * Turns the answers of the recommendation service into suggestion cards. Answers pass through one
 * filter and sort, are parsed into CardData, and end up as new cards at the end of the list. An
 * answer that throws while it is being read is logged and dropped without stopping the others. The
 * ids in the item keys of the cards already listed decide which answers are new.
 */
import { batch, type ObservableArray } from 'kxs/kxobservable';
import { parseExactly } from 'platform';
import { log } from 'vkcore';
import { FormattingService } from '../../shell/formatting/formattingService.ts';
import { Constants } from '../../vocabulary/index.ts';
import { isValues, type Values } from '../record.ts';
import type { ItemTemplate } from '../templateItem.ts';
import { findPendingContact } from '../values/pendingContacts.ts';
import { type CardData, fillSuggestion, type SuggestionCard } from './suggestionCards.ts';
import { type Explanation, explain } from './suggestionTexts.ts';

/** Entry in the recommendation service's response. Missing values are null. */
export interface Recommendation {
  readonly RecommendationSourceType?: string;
  readonly RecommendationSourceSubType?: string;
  readonly RecommendationSourceId?: unknown;
  readonly RecommendationText?: string | null;
  readonly RecommendationDetail?: string | null;
  /** This property and the next two contain JSON. */
  readonly RecommendationActOnData?: string | null;
  readonly RecommendedAction?: string | null;
  readonly RecommendationExplainability?: string | null;
  readonly Position?: number;
  readonly ObjectType?: string;
  readonly ObjectId?: unknown;
}

const { SALES_SUGGESTIONS, NEXT_BEST_ACTION } = Constants.RECOMMENDATIONS_SOURCE_TYPE;

/**
 * Sales suggestions pass whatever their subtype or object type. Other sources, including a missing
 * one, pass unless the subtype is CONTACT_RECOMMENDATION or the answer is a next best action about
 * leads.
 */
const isSupported = ({ RecommendationSourceType: source, RecommendationSourceSubType, ObjectType }: Recommendation) =>
  source === SALES_SUGGESTIONS ||
  (RecommendationSourceSubType !== 'CONTACT_RECOMMENDATION' &&
    !(source === NEXT_BEST_ACTION && ObjectType === 'leads'));

/** Whether the user has already followed the recommendation to contact a customer, but the server doesn't know it yet. */
const isFollowed = ({ RecommendationSourceSubType, ObjectId }: Recommendation) =>
  RecommendationSourceSubType === 'FOLLOW_UP' && findPendingContact(ObjectId) !== undefined;

/**
 * A missing position counts as 0 and so sorts before positive ones. The sort is stable, so equal
 * positions keep the order of the response.
 */
const byPosition = (a: Recommendation, b: Recommendation) => (a.Position ?? 0) - (b.Position ?? 0);

/**
 * `filter` returns a new array, so the in-place `sort` leaves the caller's array unchanged.
 */
const selectSupported = (answers: readonly Recommendation[]) =>
  answers.filter((answer) => isSupported(answer) && !isFollowed(answer)).sort(byPosition);

export const getFilteredRecommendations = async (
  answers: readonly Recommendation[],
): Promise<readonly Recommendation[]> => selectSupported(answers);

/**
 * Null, empty text and JSON that isn't a set of values all give an empty object, so callers can
 * destructure or spread the result without checks. Exceptions from the parser pass through to
 * `readRecommendation`, which drops the answer.
 */
function parse(text: string | null | undefined): Values {
  const value: unknown = text ? parseExactly(text) : undefined;
  return isValues(value) ? value : {};
}

const textOrUndefined = (value: unknown) => (typeof value === 'string' ? value : undefined);

/**
 * Copies the four known names, leaving out empty texts and values that aren't strings, so a
 * missing explanation becomes an empty object.
 */
function readExplanation(text: string | null | undefined): Explanation {
  const values = parse(text);
  const names = ['resource', 'alias', 'subject', 'textTrigger'] as const;
  return Object.fromEntries(names.flatMap((name) => (textOrUndefined(values[name]) ? [[name, values[name]]] : [])));
}

/** Returns the action that the user takes by following the recommendation. */
function readAction(answer: Recommendation): Pick<CardData, 'reason' | 'userActionResource' | 'userActionData'> {
  const service = FormattingService.getInstance();
  // Answers from other sources carry plain texts instead of JSON, so following them leads to a
  // task with the text as its subject and the detail as its description.
  if (answer.RecommendationSourceType !== SALES_SUGGESTIONS) {
    const reason = answer.RecommendationDetail ?? '';
    return {
      reason,
      userActionResource: 'tasks',
      userActionData: { Subject: answer.RecommendationText, ActivityDescription: service.encodeBase64(reason) },
    };
  }
  const explanation = readExplanation(answer.RecommendationExplainability);
  const reason = explain(explanation);
  // Takes the first entry, whether the JSON is an array or an object. For
  // [{"Resource":"activities","ResourceAlias":"appointments"}] this is the inner object, and the
  // resource below becomes "appointments".
  const [action] = Object.values(parse(answer.RecommendedAction));
  // With no usable action both names are undefined, and the card is still made, without a
  // resource.
  const { Resource, ResourceAlias } = isValues(action) ? action : {};
  return {
    reason,
    userActionResource: textOrUndefined(Resource === 'activities' ? ResourceAlias : Resource),
    userActionData: {
      ...parse(answer.RecommendationActOnData),
      ...(explanation.textTrigger && { Subject: explanation.textTrigger }),
      ...(reason && { ActivityDescription: service.encodeBase64(reason) }),
    },
  };
}

/** Returns an empty list if the recommendation is invalid, so that the others are shown. */
function readRecommendation(answer: Recommendation): readonly CardData[] {
  // `readAction` has to run inside the `try`, because it parses up to three JSON texts of the
  // answer.
  try {
    return [
      {
        ...readAction(answer),
        subject: answer.RecommendationText ?? '',
        key: answer.RecommendationSourceId,
        suggestionRow: answer,
        sourceType: answer.RecommendationSourceType,
        position: answer.Position,
      },
    ];
  } catch (error) {
    log.VKCoreLogger.getLogger().error('Failed to read a recommendation: ', error);
    return [];
  }
}

export const readRecommendations = (answers: readonly Recommendation[]): readonly CardData[] =>
  selectSupported(answers).flatMap(readRecommendation);

/** Adds recommendations to the list, without duplicates. */
export function populateRecommendationIntoListTemplate(
  answers: readonly Recommendation[],
  template: ItemTemplate,
  items: ObservableArray<SuggestionCard>,
): void {
  // Collected before anything is added, so a repeated call with the same answers finds their ids
  // here and adds nothing. Ids are compared without conversion: 1 and "1" are different.
  const shownIds = new Set(items.peek().map(({ itemKey }) => itemKey.peek().value));
  const newCards = selectSupported(answers)
    .filter(({ RecommendationSourceId }) => !shownIds.has(RecommendationSourceId))
    .flatMap(readRecommendation);
  // Passing undefined instead of a current card makes `fillSuggestion` create a new one, so cards
  // already in the list stay as they are.
  batch(() => items.push(...newCards.map((data) => fillSuggestion(undefined, template, data, 'recommendations'))));
}
