/*
 * Describes products and their groups as two object types that the app can read but not write.
 * ProdGroupId links them in both directions: a product belongs to the group with that id, and a
 * group lists the products that carry it. Neither type is on the navigator.
 */
import { amount, choice, flag, integer, key, longText, text } from '../authoring/attributes.ts';
import { cardStyles } from '../authoring/card.ts';
import { belongsTo, hasMany, objectType } from '../authoring/objectType.ts';
import { resource } from '../authoring/resource.ts';

/**
 * Each product also carries its group's name, so cards, searches and sorting can use it as an
 * attribute of the product. Cards show ListPrice, and lists load CurrencyCode as well, since an
 * amount means little without its currency.
 */
export const products = objectType(
  resource('products', {
    labels: ['Product', 'Products'],
    key: 'InventoryItemId',
    attributes: {
      InventoryItemId: key('Id'),
      ProductNumber: text('Number'),
      Name: text('Name'),
      Description: longText('Description'),
      ProdGroupId: key('Product group'),
      ProdGroupName: text('Product group'),
      ListPrice: amount('List price'),
      CurrencyCode: choice('Currency', 'CURRENCY'),
      ActiveFlag: flag('Active'),
    },
    isWritable: false,
  }),
  {
    id: 'Product',
    icon: 'select_all',
    display: ['Name', 'ProdGroupName'],
    searchResult: { places: { secondaryItem: 'ProductNumber', tertiaryItem: 'ProdGroupName' } },
    search: ['Name', 'ProdGroupName', 'ProductNumber'],
    related: [belongsTo('productGroups', 'ProdGroupId', 'ProdGroupId')],
    orders: ['Name', 'ProdGroupName', 'ListPrice'],
    card: {
      style: cardStyles.avatar,
      avatar: 'Name',
      places: { primaryItem: 'Name', secondaryItem: 'ProdGroupName', tertiaryItem: 'ListPrice' },
    },
    alsoInLists: ['CurrencyCode', 'Description'],
    isOnNavigator: false,
  },
);

/**
 * These groups are flat: they have no attribute for a parent, unlike the catalog's groups, which
 * form a tree through ParentProdGroupId.
 */
export const productGroups = objectType(
  resource('productGroups', {
    labels: ['Product group', 'Product groups'],
    key: 'ProdGroupId',
    attributes: { ProdGroupId: integer('Id'), ProdGroupName: text('Name'), Description: longText('Description') },
    isWritable: false,
  }),
  {
    id: 'ProductGroup',
    icon: 'select_all',
    display: ['ProdGroupName'],
    related: [hasMany('products', 'ProdGroupId', 'ProdGroupId')],
    orders: ['ProdGroupName'],
    card: { style: cardStyles.avatar, avatar: 'ProdGroupName', places: { primaryItem: 'ProdGroupName' } },
    isOnNavigator: false,
  },
);
