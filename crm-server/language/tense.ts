import type { Found } from './notation.ts';

/** When something takes place, by the words that say so. */
type Tense = 'past' | 'ahead' | 'present';

const move = 'move|push|shift|postpone|reschedule|rebook|delay|bring';
/** "It'll take two hours", "move it to Friday", "can we do Thursday" */
const ahead = new RegExp(
  `\\b(?:will|['’]ll|moved|postponed|pushed|rescheduled|${move}|(?:can|could|shall) we|let['’]?s)\\b`,
  'i',
);
/** "She wants to move our meeting", "he has to cancel" */
const changedPlan =
  /\b(?:moved?|postponed?|rescheduled?|cancel(?:led)?|can['’]?t make it|our (?:appointment|visit|meeting|call))\b/i;
/** "It took an hour". "No, Friday" corrects what was said before. */
const past = /^(?:no|sorry|actually|wait)\b|\b(?:was|were|did|took|lasted|ran|went|yesterday|ago)\b/i;
const present = /\bnow\b|^(?:when|where|what time)(?: is|['’]s)\b/i;

/** "Mark it as done" and "cancel it" change a state, unlike "it's done" and "it's cancelled". */
const order =
  /\b(?:call|cancel|change|check|complete|cross|delete|drop|finish|mark|put|remove|set|strike|take|tick)\b/i;

/**
 * Returns when a change, a question or an appointment in a report takes place. Undefined if the user doesn't say, as in
 * "make it Friday".
 */
export function findTense(text: string, intent: string, found: readonly Found[]): Tense | undefined {
  if (intent === 'Create Sales Records') return changedPlan.test(text) ? 'ahead' : undefined;
  if (intent === 'Update Sales Records' && ahead.test(text)) return 'ahead';
  const isState = found.some(({ slot }) => slot === 'completed' || slot === 'canceled');
  if (past.test(text) || (isState && !order.test(text))) return 'past';
  return present.test(text) ? 'present' : undefined;
}
