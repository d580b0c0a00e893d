/*
 * Runs the shared document cases against the simulation, each with new storage and a new run, so
 * that no case sees another's documents.
 */
import { expect, test } from 'vitest';
import { documentCases } from '../documents/documents.cases.ts';
import { DocumentsStorage, SimulatedDocuments } from './documents.ts';
import { Run } from './run.ts';

test.each(documentCases)('a simulated document database $title', async ({ act, result }) => {
  const databases = new SimulatedDocuments(new DocumentsStorage(), new Run());
  expect(await act(await databases.open('cases'), databases)).toEqual(result);
});
