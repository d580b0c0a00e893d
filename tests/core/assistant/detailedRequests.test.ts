/*
 * Finds words that the assistant recognizes but ignores. The last utterance of a conversation is
 * analyzed once and then processed repeatedly: first with all recognized parts, then with one part
 * left out at a time. If the answer stays the same without a part, that part had no effect and is
 * reported. Every run starts with a cleared chat and repeats the earlier utterances, so the runs
 * differ in nothing but the parts.
 */
import { expect, test } from 'vitest';
import { bot, state } from 'vkcore';
import { analyze, describe, say, signedIn, signInBeforeEachTest, skipToEvening } from './fixture.ts';

signInBeforeEachTest();

/** Words that only say what kind of sentence it is, or what the rest of it says anyway. */
const redundantEntities = ['STOPWORDS', 'VK_RequestType', 'VK_Mine', 'VK_Pronouns'];

/** Conversations whose last sentence says several things. ">" separates utterances. */
const detailedRequests = [
  'my hot leads in Limerick over 20k',
  'deals with Ballymore Creamery over 50k closing before 1 January 2040 in negotiation',
  'my meetings with Siobhán Hayes at Dingle Meats',
  'create a high priority task for Kerrigan Cold Storage to order ice on 5 March 2040 at 3pm',
  'create a task to call Siobhán Hayes at Dingle Meats',
  'book a site visit with Siobhán Hayes at Dingle Meats on 5 March 2040 from 2 to 4pm about prices',
  'new deal for Shannon Valley Meats called Ice tunnel worth 80k in negotiation closing on 5 March 2040',
  "new contact Mary Byrne at Mallow Creamery, she's the buyer, 087 123 4567",
  'text Siobhán Hayes at Dingle Meats that I am late',
  'we lost the freezer retrofit at Mallow Bacon Company',
  'change the credit limit of Kerrigan Cold Storage to 50k',
  'call Siobhán Hayes > the buyer in Tralee',
  'add a note > the compressor exchange for Kerrigan Cold Storage',
  'create a task to buy milk > make it high priority and due 5 March 2040 at 3pm',
];

test.each(detailedRequests)('every part of "%s" matters', async (conversation) => {
  // Stops the clock, so that equal requests have equal times.
  skipToEvening();
  const utterances = conversation.split(' > ');
  // Takes the last utterance off the list, so the remaining ones are those that answerParts has to
  // repeat.
  const analysis = JSON.parse(analyze(utterances.pop() ?? ''));
  const matches = Object.values<readonly bot.FullMatch[]>(analysis.fullEntityMatches).flat();

  /** Returns everything that depends on the last utterance, if the service only recognizes some parts of it. */
  async function answerParts(parts: readonly bot.FullMatch[]): Promise<string> {
    await state.store.dispatch(bot.deleteChat());
    for (const utterance of utterances) await say(utterance);
    const { all } = signedIn.server.requests;
    // Requests up to here belong to the earlier utterances, and are left out of the comparison.
    const count = all.length;
    const entities = [...new Set(parts.map(({ entityName }) => entityName))];
    const groups = entities.map((name) => [name, parts.filter(({ entityName }) => entityName === name)] as const);
    // Both forms of the matches are built from the same parts. Otherwise a part that was left out
    // could still be found in the other form.
    const result = await bot.process({
      ...analysis,
      entityMatches: Object.fromEntries(groups.map(([name, group]) => [name, group.map(({ value }) => value)])),
      fullEntityMatches: Object.fromEntries(groups),
    });
    // JSON.stringify drops undefined values, so a different ConflictId doesn't make equal records
    // look different.
    const records = result.getRows()?.rows.map((row) => ({ ...row.getCurrentValues(), ConflictId: undefined }));
    const requests = all.slice(count).map(({ path, body }) => `${path} ${JSON.stringify(body)}`);
    const { userAction, deviceAction } = result;
    // The requests are sorted, because their order says nothing about the meaning of the
    // utterance.
    return JSON.stringify([describe(result), records, deviceAction, Object(userAction).changes, requests.toSorted()]);
  }

  const whole = await answerParts(matches);
  const ignored: string[] = [];
  for (const { entityName, originalString, beginOffset, endOffset } of matches) {
    if (redundantEntities.includes(entityName)) continue;
    // "Done" is both a new value and its meaning.
    const others = matches.filter((match) => match.beginOffset !== beginOffset || match.endOffset !== endOffset);
    // For example, "my hot leads in Limerick over 20k" has to give another answer without the
    // amount. If it doesn't, the words of the amount end up in the list.
    if ((await answerParts(others)) === whole) ignored.push(originalString);
  }
  expect(ignored).toEqual([]);
});
