/*
 * Turns the reported question after "if" or "whether" into a direct one for the person who gets
 * the message. The slot reads a message after that word, tidies its text and has it reworded, with
 * third-person pronouns becoming "you" or "your". Readings that can't be reworded are dropped.
 */
import type { Slots } from '../notation.ts';

const toCapital = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);

/** Addresses the person: "her quote" becomes "your quote". */
const toYou = (text: string) =>
  text
    .replace(/\b(?:his|their|her(?= (?!on|at|by|in|to|for|with|next|this|today|tomorrow)\p{L}))\b/giu, 'your')
    .replace(/\b(?:he|she|they|him|her|them)\b/gi, 'you');

/**
 * Returns the question that the user wants to ask: "can you come at 10" for "if she can come at 10". Undefined if that
 * isn't certain.
 */
function toQuestion(text: string): string | undefined {
  const [, , verb = '', rest = ''] =
    /^(he|she|they) (can|could|will|would|is|are|was|were|has|have|got|needs?|wants?)\b(.*)$/i.exec(text) ?? [];
  const [, we, modal, action = ''] = /^(we|i) (can|could|should)\b(.*)$/i.exec(text) ?? [];
  if (we && modal) return `${modal.toLowerCase()} ${we.toLowerCase() === 'i' ? 'I' : 'we'}${toYou(action)}`;
  const [, subject, fits, person = ''] =
    /^(.{1,30}?) (suits?|works?|is (?:still )?(?:ok|okay|fine|good))((?: for)?(?: (?:him|her|them))?)$/i.exec(text) ??
    [];
  // This also cuts "is", "has" and "was" to "i", "ha" and "wa", which the tests below rely on.
  const stem = verb.toLowerCase().replace(/s$/, '');
  if (/^(?:can|could|will|would|have|ha)$/.test(stem)) return `${stem === 'ha' ? 'have' : stem} you${toYou(rest)}`;
  if (/^(?:i|are)$/.test(stem)) return `are you${toYou(rest)}`;
  if (/^(?:wa|were)$/.test(stem)) return `were you${toYou(rest)}`;
  if (stem === 'got') return `did you get${toYou(rest)}`;
  if (stem) return `do you ${stem}${toYou(rest)}`;
  if (!subject || !fits) return undefined;
  const you = toYou(person);
  // "10 is still ok for her" gives "is 10 still ok for you", and "10 suits her" gives "does 10
  // suit you".
  return fits.startsWith('is')
    ? `is ${subject}${fits.slice(2)}${you}`
    : `does ${subject} ${fits.replace(/s$/, '')}${you}`;
}

export const askedQuestionSlots: Slots = {
  /** "If 10 suits her" in "ask Aoife if 10 suits her" */
  askedQuestion: (sentence, at) =>
    /^(?:if|whether)$/.test(sentence.words[at]?.text ?? '')
      ? sentence.read('message', at + 1).flatMap(({ end }) => {
          // The patterns in toQuestion need a separate verb, so "she's free" must become "she is
          // free" first.
          const value = toQuestion(
            sentence
              .textOf(at + 1, end)
              .replace(/[?.!]$/, '')
              .replace(/^(he|she)['’]s\b/i, '$1 is')
              .replace(/^they['’]re\b/i, 'they are'),
          );
          return value ? [{ end, found: [{ slot: 'message', value: `${toCapital(value)}?`, from: at, to: end }] }] : [];
        })
      : [],
};
