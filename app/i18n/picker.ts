import { topic } from './translate.ts';

/** Texts of the screens on which the user picks records. */
export const say = topic({
  actions: { add: 'Add' },
  labels: {
    MY_TERRITORY: 'My territory',
    ORG: 'My organisation',
    RELEVANT_ITEMS: 'From the same account',
    category: 'Category',
    industry: 'Industry',
    organization: 'Organisation',
    product: 'Product',
  },
  products: { CATALOG: 'Catalogue' },
  related: { Products: 'Products' },
  picker: {
    CHOOSE: 'Choose from {0}',
    COUNT: '{0} selected',
    FAVORITES: 'Favourites',
    FILTER: 'Shown: {0}',
    PATH: 'Where you are',
    SEARCH: 'Search in {0}',
    SELECTED: 'Selected',
    SHOW: 'Show',
  },
});
