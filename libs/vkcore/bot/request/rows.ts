/*
 * Wraps rows already at hand as the page of a successful query.
 */
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';

/**
 * The copy keeps changes to the page's array out of the caller's.
 */
export const toPage = (rows: readonly Row[]): CollectionOfRows =>
  Object.assign(new CollectionOfRows(), { rows: [...rows], querySuccessful: true });

export const onlyRow = (row: Row): CollectionOfRows => toPage([row]);
