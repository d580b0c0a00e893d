import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';

export const onlyRow = (row: Row): CollectionOfRows =>
  Object.assign(new CollectionOfRows(), { rows: [row], querySuccessful: true });
