import { companyNames } from '../companyNames.ts';
import { messageTexts } from '../phrases/ownTexts.ts';
import { describedNames } from '../phrases/recordWords.ts';
import { createFinder, findWords, wholeWords } from '../phrases/words.ts';
import type { EntityFinder, EntityMatch } from './entityFinder.ts';

const companyName = wholeWords(companyNames);
const describedName = findWords(...describedNames);
const messageText = findWords(...messageTexts);
/** Matches the job of a new contact, which can look like a company, as in "stores and purchasing manager". */
const jobOfContact = wholeWords('(?<=^Create a new contact [^,]+, )[^,]+ and [^,]+?(?= at )');
const contactVerb = findWords('(Call|Phone|Ring|Dial|Email|E-mail|Mail|Text|SMS)');

/** Finds names and messages that can contain other entities, such as "the check credit limit task". */
export function takeWholeTexts(finder: EntityFinder): void {
  if (finder.isNew) finder.take('STOPWORDS', jobOfContact);
  if (finder.isNew) finder.takeNames(companyName);
  else
    finder.takeNames(
      describedName,
      (name) => !/^(?:first|second|third|other|overdue|open)\b|\b(?:date|back|forward|up|down|out|of|for)$/i.test(name),
    );
  if (finder.intent?.startsWith('Send')) finder.take('STOPWORDS', messageText);
  if (/^(?:Call|Send)/.test(finder.intent ?? '')) finder.take('STOPWORDS', contactVerb);
}

const word = "[\\p{L}\\p{N}&](?:[\\p{L}\\p{N}&.'’-]*[\\p{L}\\p{N}])?";
const anyName = wholeWords(`${word}(?:,? ${word})*`);
/** "Gerard’s" ends before the apostrophe, but "O’Sullivan" contains it. */
const capitalized = "\\p{Lu}(?:[\\p{L}\\p{N}&.-]|['’](?=\\p{Lu}))*[\\p{L}\\p{N}]";
const capitalizedName = createFinder(new RegExp(`(?<![\\p{L}\\p{N}])${capitalized}(?: ${capitalized})*`, 'gu'));
const verbInText = findWords('(ask|thank|chase|invite|pay|meet)');
/** Matches the text before a name in the user's own text, as in "call una power" or "the quote for tralee cider". */
const beforeName =
  /\b(?:call|ring|phone|text|email|message|contact|meet|see|visit|ask|tell|thank|chase|invite|pay|send|give|get|bring|show|with|for|from|at|to)(?: (?:mr|mrs|ms|miss|dr)\.?)? $/i;

const absence = /^ (?:wasn['’]?t|was not|isn['’]?t|is) (?:there|in|around|available|away|out|off)\b/i;
const noteRequest = /^[^:]*?\b(?:notes?|comment)\b/i;

/** Takes the remaining words for names. In the text of a new record, only some of them are. */
export function takeNames(finder: EntityFinder): void {
  const { query } = finder;
  if (finder.isNew) finder.take('STOPWORDS', verbInText, (words, from) => (finder.isOwnText(from) ? words : undefined));
  finder.takeNames(anyName, (name, from) =>
    finder.isOwnText(from)
      ? !finder.isStartOfOwnText(from) && beforeName.test(query.slice(0, from))
      : // Numbers such as the "4" in "no, 4" are no names.
        !/^\d{1,2}$/.test(name),
  );
  finder.takeNames(capitalizedName, (_, from) => finder.isOwnText(from));
  // "Visited Killarney Mills, Una wasn't there" isn't a visit with Una.
  if (finder.isNew && /^\W*(?:(?:i|we|just) )*(?:visited|was|were|went|left|called (?:in )?to|dropped)\b/i.test(query))
    finder.change(
      ({ entity, from, words }) =>
        entity === 'VK_RecordName' && !words.includes(',') && absence.test(query.slice(from + words.length)),
      { entity: 'STOPWORDS' },
    );
  const isInText = ({ entity, from }: EntityMatch) => entity === 'VK_RecordName' && finder.isOwnText(from);
  // In "note for Marta: Eoin is away", Eoin doesn't get the note.
  const hasOwner = finder.matches.some((match) => match.entity === 'VK_RecordName' && !isInText(match));
  if (finder.isNew && hasOwner && noteRequest.test(query)) finder.change(isInText, { entity: 'STOPWORDS' });
}
