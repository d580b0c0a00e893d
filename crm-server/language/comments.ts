import { compile } from './notation.ts';
import type { Sentence } from './sentence.ts';

/** Verbs after "we" or "I" in a comment on a visit: "we *talked* about the retrofit" */
const ownVerbs =
  'talked|spoke|discussed|agreed|looked|walked|measured|showed|covered|offered|promised|explained|reviewed|tested|tried|decided|went (through|over)';
/** Verbs after a customer in a comment: "she *wants* a new quote" */
const customerVerbs =
  'want(s)|wanted|need(s)|needed|would (like|prefer|love)|like(s)|liked|love(s)|loved|prefer(s)|hope(s)|expect(s)|think(s)|thought|wonder(s)|asked|say(s)|said|told (me|us)|mentioned|complained|' +
  'agree(s)|agreed|decide(s)|decided|promised|accept(s)|accepted|signed|sent|emailed|ordered|bought|showed (me|us)|will (think|decide|check|sign|order|discuss|look|let (me|us) know|talk to)';
const moods =
  'back|away|on (holiday(s)|leave)|happy|unhappy|interested|keen|delighted|pleased|worried|thinking|looking|waiting|using|planning|(fine|ok) with|going to (think|decide|check|order|sign)';

const readStart = compile(
  `(we|i) [have] [also|just|then|only] (${ownVerbs})|` +
    `({he}|{customer}) [also|really|only|just|still|then|now] (${customerVerbs}|({is}|are) [very|not|quite|really] (${moods}))|` +
    '[it|that|the (visit|meeting|call)] (went|was) (well|fine|great|ok|okay|good|badly|bad)',
);

/** "She wants it on Friday" and "he'd like to come earlier" are about the time of an appointment. */
const readNewPlan = compile(
  '(want(s)|wanted|need(s)|prefer(s)|would (like|prefer|love)|asked) [for|to|it|that|us|me] [to] (' +
    '({newValue}|{partOfDay}|earlier|later|sooner|(another|a different) (day|time)) ({end}|because|if|since|then)|' +
    'move|postpone|cancel|reschedule|change|swap|delay|come|(meet|see|visit|call|talk|speak) ({end}|me|us|again|{newMoment}))',
);

/** Another request after the comment, as in "they're not interested, close the lead" */
const readRequest = compile(
  '[and|so|then] [please|can you|could you] (add|book|call|cancel|change|close|create|drop|email|find|forget|give|log|make|mark|' +
    'move|open|phone|push|put|remind|ring|save|schedule|send|set|show|tell|text|turn|update)',
);
const readNoteThat = compile(
  '[and|so] [please|can you] ((note|remember|write) (it|that|this) [down]|(put|add) (it|that|this) (in|as) a note|make a note [of (it|that)])',
);

const readOffer = compile('({he}|{customer}) ({offers}|{wishes} [it|that]) <moment: {moment}>');

/** Sentences with which the user could have said the same more clearly after a call, or after saving a record. */
export interface OtherReadings {
  readonly afterCall?: string;
  readonly afterSave?: string;
  /** The sentence to use if there was neither a call nor a saved record. */
  readonly note?: string;
}

/**
 * Returns the meanings of a sentence that only tells something about a customer: "she wants a new quote by Friday", "it went
 * well". With a "note that" at its end, it's a note in any case.
 */
export function readComment(sentence: Sentence): OtherReadings {
  const { text, words } = sentence;
  const from = [0, ...sentence.read('opening', 0).map(({ end }) => end)].find(
    (at) => readStart(sentence, at).length > 0,
  );
  if (from === undefined || text.includes('?')) return {};
  const last = words.findIndex((_, at) => readNoteThat(sentence, at).some(({ end }) => end === words.length));
  const end = last < 0 ? words.length : last;
  const isOther = (at: number) =>
    readNewPlan(sentence, at).length > 0 ||
    (at > from && sentence.startsClause(at) && readRequest(sentence, at).length > 0);
  if (words.some((_, at) => at < end && isOther(at))) return {};
  const comment = sentence.textOf(from, end);
  // "Eoin wants a discount" is about Eoin, even if the user has just called another person.
  const [name] = sentence.read('customer', from);
  const recipient = name ? ` for ${sentence.textOf(from, name.end)}` : '';
  return {
    afterCall: `log it: ${comment}`,
    afterSave: `note for it: ${comment}`,
    ...(last >= 0 && { note: `Note${recipient}: ${comment}` }),
  };
}

/** "She can do Friday at ten" is about a new appointment if there's none with her. */
export function readOfferedTime(sentence: Sentence): OtherReadings {
  const reading = readOffer(sentence, 0).find(({ end }) => end === sentence.words.length);
  const moment = reading?.found.find(({ slot }) => slot === 'moment');
  if (!moment) return {};
  const [name] = sentence.read('customer', 0);
  const { text = '' } = sentence.words[0] ?? {};
  const person = name ? sentence.textOf(0, name.end) : ({ he: 'him', she: 'her' }[text] ?? 'them');
  return { afterCall: `book a meeting with ${person} ${sentence.textOf(moment.from, moment.to)}` };
}
