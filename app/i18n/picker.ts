import { say as cardsTexts } from './cards.ts';
import { say as commonTexts } from './common.ts';
import { say as listTexts } from './list.ts';
import { extendTopics } from './translate.ts';

/** Texts of the screens on which the user picks records. */
export const say = extendTopics([cardsTexts, commonTexts, listTexts], {
  actions: { add: 'Add' },
  labels: {
    MY_TERRITORY: 'My territory',
    ORG: 'My organization',
    RELEVANT_ITEMS: 'From the same account',
    category: 'Category',
    industry: 'Industry',
    organization: 'Organization',
    product: 'Product',
  },
  products: { CATALOG: 'Catalog' },
  related: { Products: 'Products' },
  picker: {
    CHOOSE: 'Choose from {0}',
    COUNT: '{0} selected',
    FAVORITES: 'Favorites',
    FILTER: 'Filter: {0}',
    PATH: 'Path',
    SEARCH: 'Search in {0}',
    SELECTED: 'Selected',
    SHOW: 'Show',
  },
});
