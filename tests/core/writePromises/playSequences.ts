import { offline, util } from 'vkcore';
import { type PlaceName, places } from './places.ts';
import { allEvents, Sequence, type SequenceEvent } from './sequence.ts';
import { type PhoneOptions, SequencePhone } from './sequencePhone.ts';

const { SERVER_WIN_POLICY, CONFLICT_RESOLUTION_POLICY } = util.Constants;

/** Changed part of a record, with the settings of its phone and company. */
export interface Situation extends PhoneOptions {
  readonly place: PlaceName;
}

const yesAndNo = [false, true] as const;

export const allSituations: readonly Situation[] = (Object.keys(places) as readonly PlaceName[]).flatMap((place) =>
  ['', SERVER_WIN_POLICY, CONFLICT_RESOLUTION_POLICY].flatMap((conflictPolicy) =>
    yesAndNo.flatMap((isQueued) => yesAndNo.map((isTerse) => ({ place, conflictPolicy, isQueued, isTerse }))),
  ),
);

export const describeSituation = ({ place, conflictPolicy, isQueued, isTerse }: Situation): string =>
  [place, conflictPolicy || 'last write wins', isQueued && 'queued', isTerse && 'terse'].filter(Boolean).join(', ');

/** Sequences that one phone plays. Each leaves a record on the device, which slows down the next ones. */
const sequencesPerPhone = 100;

/** Plays sequences of events on phones of the same company, one after another. */
export class SequencePlayer {
  #phone: Promise<SequencePhone> | undefined;
  #count = 0;

  constructor(private readonly situation: Situation) {}

  /** Returns the broken promises. Undefined if one of the events would change nothing. */
  async play(events: readonly SequenceEvent[]): Promise<readonly string[] | undefined> {
    if (++this.#count > sequencesPerPhone) await this.end();
    this.#phone ??= SequencePhone.start(this.situation);
    const { place, conflictPolicy } = this.situation;
    const sequence = await Sequence.begin(await this.#phone, place, conflictPolicy === '');
    const { prototype } = offline.PendingTransactionProcessor;
    const { addToTransactionLog } = prototype;
    prototype.addToTransactionLog = function (record) {
      sequence.handleReport(record);
      return addToTransactionLog.call(this, record);
    };
    try {
      let isPlayed = true;
      for (const event of events) isPlayed &&= await sequence.play(event);
      const faults = await sequence.end();
      // Problems of this phone must not affect the next sequence.
      if (faults.length > 0) await this.end();
      return isPlayed ? faults : undefined;
    } finally {
      prototype.addToTransactionLog = addToTransactionLog;
    }
  }

  async end(): Promise<void> {
    const phone = await this.#phone;
    this.#phone = undefined;
    this.#count = 0;
    await phone?.end();
  }
}

/** Events that change nothing when they happen twice in a row. */
const repeatable: readonly SequenceEvent[] = [
  'read',
  'read a lagging list',
  'restart',
  'other user signs in',
  'colleague writes',
];

/** Whether a shorter sequence has the same effect. */
function isRedundant(events: readonly SequenceEvent[], { place }: Situation): boolean {
  const [first, last, previous] = [events[0], events.at(-1), events.at(-2)];
  // At first, the form is open and shows the latest values, so "edit" has the same effect.
  if (first === 'edit again') return place !== 'deleted record';
  if (first !== 'edit' && first !== 'colleague writes') return true;
  return last !== undefined && last === previous && repeatable.includes(last);
}

/**
 * Plays all sequences of up to `length` events, the shortest first. Returns each broken promise with the first sequence
 * that breaks it, and skips sequences that only continue a broken one.
 */
export async function findBrokenPromises(
  situation: Situation,
  length: number,
): Promise<ReadonlyMap<string, readonly SequenceEvent[]>> {
  const player = new SequencePlayer(situation);
  const broken = new Map<string, readonly SequenceEvent[]>();
  try {
    let beginnings: readonly (readonly SequenceEvent[])[] = [[]];
    for (let count = 1; count <= length; count++) {
      const played: (readonly SequenceEvent[])[] = [];
      for (const events of beginnings.flatMap((before) => allEvents.map((event) => [...before, event]))) {
        const faults = isRedundant(events, situation) ? undefined : await player.play(events);
        if (faults?.length === 0) played.push(events);
        for (const fault of faults ?? []) {
          // The same promise can be broken with other texts and keys.
          const kind = fault.replace(/\d+/g, '#');
          if (!broken.has(kind)) broken.set(kind, events);
        }
      }
      beginnings = played;
    }
  } finally {
    await player.end();
  }
  return broken;
}
