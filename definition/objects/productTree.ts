import { amount, choice, code, integer, key, text } from '../authoring/attributes.ts';
import { cardStyles } from '../authoring/card.ts';
import { objectType, where } from '../authoring/objectType.ts';
import { resource } from '../authoring/resource.ts';

/**
 * "YN" for products that are sold in the user's territory, and "N" for all others. Requests search for one of the
 * letters.
 */
const territory = { FilterByTM: code('Territory') };
const inTerritory = where('FilterByTM', 'contains');

/** Searches names and groups for the words that the user has typed. */
const byWords = [
  where('Description', 'contains'),
  { ...where('ProductGroupName', 'contains'), conjunction: 'or' },
] as const;

/** Product groups, which can contain other groups. */
export const catalogProductGroups = objectType(
  resource('catalogProductGroups', {
    labels: ['Product group', 'Product groups'],
    key: 'ProdGroupId',
    attributes: {
      ProdGroupId: key('Id'),
      ParentProdGroupId: key('Parent group'),
      ProductGroupName: text('Name'),
      /** Describes a product line that refers to the whole group. */
      Description: text('Description'),
      Contents: text('Contents'),
      ChildCount: integer('Number of items'),
      ...territory,
    },
    isWritable: false,
  }),
  {
    id: 'CatalogProductGroup',
    icon: 'select_all',
    display: ['ProductGroupName'],
    queries: {
      rootGroups: [where('ParentProdGroupId', 'equals', 0), inTerritory],
      inGroup: [where('ParentProdGroupId', 'equals'), inTerritory],
      treeSearch: [...byWords, inTerritory],
    },
    orders: ['ProductGroupName'],
    card: { style: cardStyles.plain, places: { primaryItem: 'ProductGroupName', secondaryItem: 'Contents' } },
    alsoInLists: ['ParentProdGroupId', 'Description', 'ChildCount', 'FilterByTM'],
    isOnNavigator: false,
  },
);

/** Products in those groups. */
export const catalogProductItems = objectType(
  resource('catalogProductItems', {
    labels: ['Product', 'Products'],
    key: 'InventoryItemId',
    attributes: {
      InventoryItemId: key('Id'),
      Description: text('Name'),
      ProdGroupId: key('Product group'),
      ProductGroupName: text('Product group'),
      ListPrice: amount('List price'),
      CurrencyCode: choice('Currency', 'CURRENCY'),
      ...territory,
    },
    isWritable: false,
  }),
  {
    id: 'CatalogProductItem',
    icon: 'select_all',
    display: ['Description'],
    // "Search everything" finds products in the catalog, which have the same label.
    search: [],
    queries: {
      inGroup: [where('ProdGroupId', 'equals'), inTerritory],
      treeSearch: [...byWords, inTerritory],
    },
    orders: ['Description'],
    card: { style: cardStyles.plain, places: { primaryItem: 'Description', secondaryItem: 'ListPrice' } },
    alsoInLists: ['ProdGroupId', 'ProductGroupName', 'CurrencyCode', 'FilterByTM'],
    isOnNavigator: false,
  },
);
