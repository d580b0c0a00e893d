/*
 * Runs the shared cases against the database in the browser, one test for each.
 */
import { expect, test } from 'vitest';
import { BrowserDocuments } from './browser.ts';
import { documentCases } from './documents.cases.ts';

test.each(documentCases)('a browser document database $title', async ({ act, result }) => {
  const databases = new BrowserDocuments();
  try {
    expect(await act(await databases.open('cases'), databases)).toEqual(result);
  } finally {
    // Opened anew, because a case may have destroyed the object it was given.
    await (await databases.open('cases')).destroy();
  }
});
