/*
 * Checks chosen situations, or all of them, for broken promises. Given a sequence as text, it
 * plays just that one; otherwise it searches the sequences up to a maximum length. Both ways yield
 * a map from fault to sequence, so one loop prints either result, and an empty map means that the
 * situation kept its promises.
 */
import {
  allSituations,
  describeSituation,
  findBrokenPromises,
  SequencePlayer,
  type Situation,
} from './playSequences.ts';
import { allEvents, type SequenceEvent } from './sequence.ts';

export interface SequenceChoice {
  readonly policy?: string | undefined;
  readonly place?: string | undefined;
  /** Maximum number of events. */
  readonly events?: string | undefined;
  /** The only sequence to play. */
  readonly play?: string | undefined;
}

export function parseSequence(text: string): readonly SequenceEvent[] {
  // The separator includes its spaces: "edit > save" gives two events, but "edit>save" is one
  // unknown name and throws.
  return text.split(' > ').map((name) => {
    const event = allEvents.find((each) => each === name);
    if (!event) throw new Error(`Unknown event "${name}". Known: ${allEvents.join(', ')}`);
    return event;
  });
}

async function playOne(situation: Situation, text: string): Promise<ReadonlyMap<string, string>> {
  const player = new SequencePlayer(situation);
  const faults = await player.play(parseSequence(text));
  await player.end();
  // An event without effect counts as a fault here, so that such a sequence isn't printed as kept.
  return new Map((faults ?? ['One of the events changes nothing']).map((fault) => [fault, text]));
}

async function playAll(situation: Situation, length: number): Promise<ReadonlyMap<string, string>> {
  const broken = await findBrokenPromises(situation, length);
  return new Map([...broken].map(([fault, events]) => [fault, events.join(' > ')]));
}

/** Prints each broken promise with its shortest sequence. Returns whether all promises hold. */
export async function playSequences({ policy, place, events = '4', play }: SequenceChoice): Promise<boolean> {
  let isRight = true;
  for (const situation of allSituations) {
    // An omitted option falls back to the situation's own value and so matches. An empty policy
    // selects last write wins.
    if ((policy ?? situation.conflictPolicy) !== situation.conflictPolicy) continue;
    if ((place ?? situation.place) !== situation.place) continue;
    const start = performance.now();
    const broken = await (play ? playOne(situation, play) : playAll(situation, Number(events)));
    const seconds = ((performance.now() - start) / 1000).toFixed(1);
    console.log(`${broken.size > 0 ? 'BROKEN' : 'kept  '}  ${describeSituation(situation)} (${seconds} s)`);
    for (const [fault, sequence] of broken) console.log(`  ${fault}\n    ${sequence}`);
    isRight &&= broken.size === 0;
  }
  return isRight;
}
