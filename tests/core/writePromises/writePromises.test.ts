/*
 * Plays a fixed list of user sequences in a sample of situations and expects that none of them
 * reports a fault. Each situation gets one player, which runs the parsed sequences one after
 * another, and the faults are gathered by sequence text for a single assertion at the end.
 */
import { expect, test } from 'vitest';
import { parseSequence } from './command.ts';
import { allSituations, describeSituation, SequencePlayer } from './playSequences.ts';

/** Sequences that once lost data. `npm run sync-trial -- --sequences` plays all of them. */
const sequences = [
  'edit > colleague writes > save > edit',
  'edit > save > restart > edit',
  'edit > save > other user signs in > edit',
  'edit > lose the answer > edit',
  'edit > lose the answer > restart > edit',
  'edit > lose the answer > colleague writes',
  'edit > lose the answer > colleague writes > replay > discard',
  'edit > lose the answer > discard > edit',
  'edit > lose the answer > edit > discard',
  'edit > lose the answer > discard > discard',
  'edit > lose the answer > edit > lose the answer',
  'edit > colleague writes > lose the request',
  'edit > save > edit > replay',
  'edit > save > replay > edit again > lose the answer > discard',
  'edit > save > read a lagging list > edit',
  'colleague writes > read > edit again',
];

/** Enough to cover each place, policy and kind of server. */
const situations = allSituations.filter((_, index) => index % 5 === 0);

// The description stands first in each pair because `%s` in the title takes the first element.
test.for(situations.map((situation) => [describeSituation(situation), situation] as const))(
  'nothing that users write is lost, overwritten unseen or duplicated: %s',
  async ([, situation]) => {
    const player = new SequencePlayer(situation);
    const broken: Record<string, readonly string[]> = {};
    for (const sequence of sequences) {
      // A sequence without faults adds no key, so `broken` stays equal to `{}` only if none has
      // failed.
      const faults = await player.play(parseSequence(sequence));
      if (faults && faults.length > 0) broken[sequence] = faults;
    }
    // Ends the player before the assertion, because a failing `expect` throws and would skip it.
    await player.end();
    expect(broken).toEqual({});
  },
);
