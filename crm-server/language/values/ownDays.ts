import { compile, type Reader } from '../notation.ts';
import type { Sentence } from '../sentence.ts';

interface Range {
  readonly from: number;
  readonly to: number;
}

const readDay = compile('[on|at|in|for] ({days}|{day=weekdays}) [{atTime}|{partOfDay}]');

const reports = /^(?:tell|ask|let|inform|warn|remind|say|explain|check|confirm|see|find|make)$/;
const statement =
  /(?<!\b(?:the|a|an|my|our|his|her|their|for|of|about) )\b(?:(?:i|we|he|she|they) \S+|(?:it|there|that) (?:'s|is)|is|are|will|would|can|could|has|have|must|should|comes|arrives|leaves|starts|begins|opens|closes|ends|finishes|visits|moves|calls)\b/;
const pastStatement =
  /\b(?:i|we|he|she|they|it) (?:was|were|had|did|got|sent|paid|saw|made|came|went|read|\p{L}+ed)\b/u;
/** With these words, people usually say when they want to do something. */
const dueWords = /^(?:tomorrow|next|later)$/;

/** "We're closed" in "tell Ronan we're closed on Friday". But "ask if he got the quote tomorrow" is an errand for tomorrow. */
function followsStatement({ words }: Sentence, start: number, at: number): boolean {
  const text = words
    .slice(start + 1, at)
    .map((word) => word.text)
    .join(' ');
  const isReport = reports.test(words[start]?.text ?? '') || /\b(?:that|if|whether)\b/.test(text);
  const isErrand = dueWords.test(words[at]?.text ?? '') && pastStatement.test(text);
  return isReport && statement.test(text) && !isErrand;
}

const event =
  /^invite .+ (?:to|for) |(?:\b(?:the|a|an|our|my|his|her|their)|'s) (?:\S+ )?(?:meeting|visit|appointment|demo|fair|delivery|lunch|dinner|conference|training|trip|tour|party|flight|birthday|wedding|anniversary|funeral|retirement|opening)(?: (?:to|with|at|in) \S+(?: \S+)?)?$/;
/** Errands for the day of an event itself, such as "check the delivery", but not "confirm the visit" */
const errandThen =
  /^(?:accept|attend|check|collect|join|prepare|receive|track|unload) (?:the|a|an|our|my|his|her|their) (?:\S+ )?\S+(?: (?:to|with|at|in) .+)?$/;
/** "Before she goes on holidays on Friday", but not "before lunch on Friday" */
const clause = /\b(?:before|after|when|while|until) (?:i|we|he|she|they|it|the|a|an|our|my|his|her|their)\b/;

/**
 * "The meeting on Friday" and "a hotel for Friday". But "call Gerard for Friday" and "write up the visit tomorrow" say
 * when to do it.
 */
function followsEvent({ words }: Sentence, start: number, at: number): boolean {
  const [verb = '', ...others] = words.slice(start, at).map(({ text }) => text);
  const day = words[at]?.text ?? '';
  if (day === 'for') return !/^(?:call|ring|phone|text|email|message)$/.test(verb);
  const text = [verb, ...others].join(' ');
  const isOfEvent = event.test(text) && !errandThen.test(text);
  return !dueWords.test(day) && (isOfEvent || clause.test(text));
}

/**
 * Finds a day that belongs to the user's own text, and doesn't say when an errand is due. If it's unclear, the text
 * includes the day, so that the user sees what was said.
 */
export function findOwnDay(sentence: Sentence, start: number): Range | undefined {
  const read: Reader = (_, at) => (sentence.followsComma(at) ? [] : readDay(sentence, at));
  for (let from = start + 1; from < sentence.words.length; from++) {
    const to = Math.max(0, ...read(sentence, from).map(({ end }) => end));
    if (to > 0) {
      // A reminder for today can't come too late.
      const isToday = /^(?:for )?(?:today|tonight)\b/.test(sentence.wordsOf(from, to));
      const isOwn = !isToday && [followsStatement, followsEvent].some((check) => check(sentence, start, from));
      return isOwn ? { from, to } : undefined;
    }
  }
  return undefined;
}
