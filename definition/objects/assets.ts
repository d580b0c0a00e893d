/*
 * Defines the machines installed at customers: their attributes, their notes and attachments, and
 * how they are searched, listed and opened. Each asset points to one account and one product by
 * id, and the account's name is kept beside its id for cards and search.
 */
import { choice, date, key, readOnly, text } from '../authoring/attributes.ts';
import { cardStyles } from '../authoring/card.ts';
import { belongsTo, objectType } from '../authoring/objectType.ts';
import { resource } from '../authoring/resource.ts';
import { attachments, notes } from './children.ts';

/**
 * CustomerName can't be edited directly; it follows the account through the first relation. The
 * product relation copies nothing, so only its id is stored. The header repeats the card without
 * the footer, because the first facts already include NextServiceDate. StatusCode isn't on the
 * card, so lists have to ask for it explicitly. New assets start as IN_SERVICE.
 */
export const assets = objectType(
  resource('assets', {
    labels: ['Asset', 'Assets'],
    key: 'AssetId',
    attributes: {
      AssetId: key('Id', readOnly),
      AssetNumber: text('Number', readOnly),
      Description: text('Name', { mandatory: true }),
      /** Printed on the machine as a barcode. */
      SerialNumber: text('Serial number', { editedAs: 'textScan' }),
      StatusCode: choice('Status', 'ASSET_STATUS', { defaultValue: 'IN_SERVICE' }),
      InventoryItemId: key('Product'),
      CustomerId: key('Account'),
      CustomerName: text('Account', readOnly),
      InstalledDate: date('Installed on'),
      NextServiceDate: date('Next service'),
    },
    children: { Note: notes, Attachment: attachments },
  }),
  {
    id: 'Asset',
    icon: 'scan_barcode',
    display: ['Description', 'CustomerName'],
    searchResult: { places: { secondaryItem: 'SerialNumber', tertiaryItem: 'CustomerName' } },
    search: ['SerialNumber', 'Description', 'CustomerName', 'AssetNumber'],
    related: [
      belongsTo('accounts', 'CustomerId', 'PartyId', ['CustomerName', 'OrganizationName']),
      belongsTo('products', 'InventoryItemId', 'InventoryItemId'),
    ],
    orders: ['Description', 'NextServiceDate', 'CustomerName'],
    card: {
      style: cardStyles.plain,
      places: {
        primaryItem: 'Description',
        secondaryItem: 'CustomerName',
        tertiaryItem: 'SerialNumber',
        footerItem: 'NextServiceDate',
      },
    },
    // The facts contain the date of the next service with its label.
    head: { places: { primaryItem: 'Description', secondaryItem: 'CustomerName', tertiaryItem: 'SerialNumber' } },
    firstFacts: ['StatusCode', 'InstalledDate', 'NextServiceDate'],
    alsoInLists: ['StatusCode'],
  },
);
