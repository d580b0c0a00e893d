/*
 * Walks the catalogue from the top groups down and writes each group before its products and
 * subgroups, since these refer to its key. Accessories are attached to a top group by its name.
 * Groups and products that `existing` already lists are matched by name and keep their keys, and
 * the rest take the key that the ledger generates.
 */
import { catalogProductGroups, catalogProductItems } from '../objects/productTree.ts';
import type { KnownProduct } from './customerRecords.ts';
import type { Ledger } from './ledger.ts';
import { catalogue, type Group } from './world/catalogue.ts';

/** Accessories for the product groups in the catalog. */
const accessories: Readonly<Record<string, readonly Group[]>> = {
  'Cold rooms': [
    {
      name: 'Doors and curtains',
      products: [
        { name: 'Sliding door, 2 m', price: 3_400 },
        { name: 'Hinged door', price: 1_900 },
      ],
      groups: [
        {
          name: 'Strip curtains',
          products: [
            { name: 'Strip curtain, 2 m', price: 260 },
            { name: 'Strip curtain, 3 m', price: 390 },
          ],
        },
      ],
    },
    {
      name: 'Wall panels',
      products: [
        { name: 'Wall panel, 80 mm', price: 95 },
        { name: 'Wall panel, 120 mm', price: 130 },
      ],
    },
  ],
};

/** Product groups that aren't sold in the user's territory. */
const soldByOthers: readonly string[] = ['Service'];

const formatCount = (amount: number, [one, many]: readonly [string, string]) =>
  `${amount} ${amount === 1 ? one : many}`;

/** Adds the catalog again as a tree, in which the existing products and their groups have the same keys. */
export function addProductTree(ledger: Ledger, existing: readonly KnownProduct[]): void {
  const add = ({ name, products, groups = [] }: Group, parent: number, FilterByTM: string): void => {
    // Cold rooms has two accessory groups and three products, so it reads "2 groups, 3 products".
    // A group without subgroups mentions only its products.
    const contents = [
      ...(groups.length > 0 ? [formatCount(groups.length, ['group', 'groups'])] : []),
      formatCount(products.length, ['product', 'products']),
    ];
    const existingId = existing.find(({ group }) => group === name)?.groupId;
    // The ledger spreads these values after its generated key, so a known ProdGroupId stays in the
    // record, although the ledger still returns its own key.
    const newId = ledger.add(catalogProductGroups, {
      ParentProdGroupId: parent,
      ProductGroupName: name,
      Description: name,
      Contents: contents.join(', '),
      ChildCount: groups.length + products.length,
      FilterByTM,
      ...(existingId !== undefined && { ProdGroupId: existingId }),
    });
    // Children must point to the key of the existing group if there is one, which isn't `newId`.
    const id = existingId ?? newId;
    const inGroup = { ProdGroupId: id, ProductGroupName: name, CurrencyCode: 'EUR', FilterByTM };
    for (const product of products) {
      const productId = existing.find((each) => each.name === product.name)?.id;
      const values = { Description: product.name, ListPrice: product.price, ...inGroup };
      ledger.add(catalogProductItems, { ...values, ...(productId !== undefined && { InventoryItemId: productId }) });
    }
    for (const group of groups) add(group, id, FilterByTM);
  };
  for (const group of catalogue) {
    const groups = accessories[group.name] ?? [];
    // Top groups get 0 as their parent. Subgroups inherit FilterByTM, so a group marked 'N' passes
    // this on to everything below it.
    add({ ...group, groups }, 0, soldByOthers.includes(group.name) ? 'N' : 'YN');
  }
}
