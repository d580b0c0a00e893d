import { type Slots, valueSlot } from '../notation.ts';
import type { Unit } from './userTime.ts';

/** How much later something takes place. Negative if it's earlier. */
export interface Shift {
  readonly count: number;
  readonly unit: 'minute' | 'day' | 'week' | 'month';
  /** True for the time from the start to the end. */
  readonly isDuration?: boolean;
  /** True if only the end changes. */
  readonly isOfEnd?: boolean;
}

interface ShiftValues {
  readonly length: number;
  readonly count: number;
  readonly unit: Unit;
  readonly distance: Shift;
}

const toShift = (count: number, unit: Unit): Shift => {
  if (unit === 'quarter') return { count: 3 * count, unit: 'month' };
  return unit === 'year' ? { count: 12 * count, unit: 'month' } : { count, unit };
};
const earlier = ({ distance }: Partial<ShiftValues>) => distance && { ...distance, count: -distance.count };

const ofEnd = (shift: Shift | undefined) => shift && { ...shift, isOfEnd: true };

/** "Push it back a week", "half an hour later" */
export const shiftSlots: Slots = {
  ...valueSlot<Shift, ShiftValues>('distance', [
    ['[another] {length}', ({ length = 0 }) => ({ count: length, unit: 'minute' })],
    ['another hour', () => ({ count: 60, unit: 'minute' })],
    ['[another] {count} {unit}|another {unit}', ({ count = 1, unit = 'day' }) => toShift(count, unit)],
  ]),
  ...valueSlot<Shift, ShiftValues>('shift', [
    ['[by] {distance} (later|back|out)|(back|out) [by] {distance}', ({ distance }) => distance],
    ['[by] {distance} earlier', earlier],
    ['(to|for|until|till) the (next|following) day|(to|for|until|till) the day after', () => toShift(1, 'day')],
  ]),
  /** "The following week" is that after the record's own. */
  ...valueSlot<Shift, ShiftValues>('following', [
    [
      '(to|for|until|till) the following {unit}|(to|for|until|till) the {unit} after [that]',
      ({ unit = 'day' }) => toShift(1, unit),
    ],
    [
      '(to|for|until|till) the (previous {unit}|{unit} before [that])',
      ({ unit = 'day' }) => earlier({ distance: toShift(1, unit) }),
    ],
  ]),
  /** "Make it the day after", "the day before is better" */
  ...valueSlot<Shift, ShiftValues>('besideOwn', [
    ['the (following {unit}|{unit} after [that])', ({ unit = 'day' }) => toShift(1, unit)],
    ['the (previous {unit}|{unit} before [that])', ({ unit = 'day' }) => earlier({ distance: toShift(1, unit) })],
  ]),
  /** "Make it an hour long" */
  ...valueSlot<Shift, ShiftValues>('duration', [
    ['for {length}|{length} long', ({ length = 0 }) => ({ count: length, unit: 'minute', isDuration: true })],
  ]),
  /** "Make it an hour" */
  ...valueSlot<Shift, ShiftValues>('newLength', [
    ['{length}', ({ length = 0 }) => ({ count: length, unit: 'minute', isDuration: true })],
  ]),
  /** "Make it an hour longer", "extend it by an hour" */
  ...valueSlot<Shift, ShiftValues>('extension', [
    ['[by] {distance} longer|by {distance}', ({ distance }) => ofEnd(distance)],
    ['[by] {distance} shorter', (values) => ofEnd(earlier(values))],
  ]),
  /** Some people mean "earlier" by "forward", others "later". Only "bring it forward" is clear. */
  ...valueSlot<Shift, ShiftValues>('forward', [['forward [by] {distance}', earlier]]),
};
