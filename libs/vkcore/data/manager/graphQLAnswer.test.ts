/*
 * Reshapes a nested GraphQL answer in place and compares that same object with the expected
 * records, so the sample definition must be loaded before the call.
 */
import { expect, test } from 'vitest';
import { setLoadedDefinition } from '../../definition/loadedDefinition.ts';
import { sampleDefinition, useCore } from '../../definition/server.testing.ts';
import { reshapeAnswer } from './graphQLAnswer.ts';

useCore();

test('converts a GraphQL answer to the format of the business objects, without empty entries', async () => {
  setLoadedDefinition(sampleDefinition('1'));
  // Each list starts with null, which must neither appear in the result nor add to `count`.
  const notes = (...ids: number[]) => ({ nodes: [null, ...ids.map((NoteId) => ({ NoteId }))] });
  const answer = {
    deals: {
      nodes: [
        null,
        {
          DealId: 1,
          changeIndicator: 'a1',
          UserFavorite: 'Y',
          Note: notes(1),
          deals: { nodes: [{ DealId: 2, Note: notes(2, 3) }] },
        },
      ],
    },
  };
  // The limit of 2 decides `hasMore` for the notes: deal 1 has one, so it is false; deal 2 has
  // two, so it is true.
  await reshapeAnswer(answer, 2, 0);

  const linked = (name: string, path: string) => ({
    links: [{ rel: 'self', kind: 'item', name, href: `https://crm.example/crmRestApi/resources/latest/deals/${path}` }],
  });
  const context = (key: number) => linked('deals', `${key}`);
  const collection = (key: number, ...ids: number[]) => {
    const items = ids.map((NoteId) => ({ NoteId, '@context': linked('Note', `${key}/child/Note/${NoteId}`) }));
    return { items, count: ids.length, offset: 0, limit: 2, hasMore: ids.length === 2 };
  };
  // Deal 2 has no `changeIndicator`, so its context holds links but no ETag header.
  expect(answer).toEqual({
    deals: [
      {
        DealId: 1,
        _userFavorite: true,
        Note: collection(1, 1),
        deals: [{ DealId: 2, Note: collection(2, 2, 3), '@context': context(2) }],
        '@context': { ...context(1), headers: { ETag: 'a1' } },
      },
    ],
  });
});
