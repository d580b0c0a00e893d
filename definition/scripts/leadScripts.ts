import { leads } from '../objects/leads.ts';
import type { StandardScript } from './standardScript.ts';

export const leadScripts: readonly StandardScript[] = [
  {
    scriptId: 'leadProduct',
    type: leads,
    child: 'WqjProdAssoc1',
    on: ['onFieldValueChange'],
    // Otherwise, the opportunity would get the catalog's product with the name of another one.
    content: `
      if (context.getAttribute() === 'ProductItemDescription') childRow.setColumn('InventoryItemId', null);`,
  },
];
