/*
 * Describes recommendations about other records, and the card and query that present them.
 * Everything but the response is read-only, and that response decides whether a recommendation
 * still counts as open.
 */
import { code, file, key, readOnly } from '../authoring/attributes.ts';
import { cardStyles } from '../authoring/card.ts';
import { objectType, where } from '../authoring/objectType.ts';
import { resource } from '../authoring/resource.ts';

/**
 * The parent's type and ID belong together, as the ID doesn't say which type it is for. The `open`
 * query keeps "NEW" and "VIEWED", so a recommendation leaves it once it's "ACTED_ON" or
 * "DISMISSED".
 */
export const salesSuggestions = objectType(
  resource('salesSuggestions', {
    labels: ['Recommendation', 'Recommendations'],
    key: 'SalesSuggestionId',
    attributes: {
      SalesSuggestionId: key('Id', readOnly),
      /** JSON in Base64: the suggested action, its values, and the reason. */
      Suggestion: file('Recommendation', readOnly),
      /** "NEW", "VIEWED", "ACTED_ON" or "DISMISSED". */
      RecipientResponseCode: code('Response', { defaultValue: 'NEW' }),
      ParentObjectTypeCode: code('About', readOnly),
      ParentObjectId: key('Record', readOnly),
    },
  }),
  {
    id: 'SalesSuggestion',
    icon: 'lightbulb',
    display: ['Suggestion'],
    search: [],
    queries: { open: [where('RecipientResponseCode', 'in', 'NEW,VIEWED')] },
    orders: ['-CreationDate'],
    card: { style: cardStyles.suggestion, places: { primaryItem: 'Suggestion' } },
    alsoInLists: ['RecipientResponseCode', 'ParentObjectTypeCode', 'ParentObjectId'],
    actions: [],
    isOnNavigator: false,
  },
);
