/*
 * Checks the defaults of several descriptors and how their values convert to text and back,
 * including where null, {} and an empty text differ.
 */
import { expect, it } from 'vitest';
import { BIQueryRecord } from './biQueryRecord.ts';
import { CalendarSyncRecord } from './calendarSyncRecord.ts';
import { LOVDescrip } from './lovDescrip.ts';
import { ObjectDescrip } from './objectDescrip.ts';

it('descriptors are empty at first, and convert their values to the text in the database', () => {
  const record = new ObjectDescrip();
  expect([record.getPayload(), record.payloadAsString(), record.getElasticPlayLoadAsString()]).toEqual([{}, '', '']);
  record.payloadFromString('{"Name":"Boat"}');
  // The flag is compared with a lowercase "y", so "Y" doesn't count as a favourite.
  record.isFavourite = 'Y';
  expect([record.getPayload(), record.getFavouriteFlag()]).toEqual([{ Name: 'Boat' }, false]);
  expect(record.toString()).toMatch(/^objectType=, primaryKey=, .*payload=\{"Name":"Boat"\}, elasticPayload =, $/);

  expect(new BIQueryRecord().dataAsString()).toBe('{"Rows":[]}');
  const event = new CalendarSyncRecord();
  // The field starts as null, which encodes as an empty text. setData(null) stores {} instead, so
  // the text becomes "{}".
  expect(event.dataAsString()).toBe('');
  event.setData(null);
  expect(event.dataAsString()).toBe('{}');
  const list = new LOVDescrip();
  list.dataFromString('');
  list.setUrlId(3);
  expect([list.getUrlId(), list.getData(), list.toString()]).toEqual([3, null, 'UrlId: 3, Data: null']);
});
