import { withDirectSpeech } from './indirectSpeech.ts';
import { toNewRecord } from './newRecords.ts';
import { appointments } from './phrases/appointments.ts';
import { contacting } from './phrases/contacting.ts';
import { newRecords } from './phrases/newRecords.ts';
import { facts, notes } from './phrases/notes.ts';
import { other } from './phrases/other.ts';
import { createReader } from './phrases/phrases.ts';
import { politeness } from './phrases/politeness.ts';
import { hiddenQuestions } from './phrases/questions.ts';
import { reports } from './phrases/reports.ts';
import { rewordings } from './phrases/rewordings.ts';
import { Sentence } from './phrases/sentence.ts';
import { tasks } from './phrases/tasks.ts';
import { readChange } from './readChange.ts';
import { findRequestAfterNews, withNamedDay, withoutContact, withPauseAfterNews } from './requestsAfterNews.ts';
import { withoutRetractions } from './retractions.ts';
import { withSpelledNames } from './spelledNames.ts';
import { withHundreds, withTotalPrice } from './spokenAmounts.ts';
import { withDigitalTimes } from './spokenClock.ts';
import { withEmailAddresses, withPhoneNumbers } from './spokenDetails.ts';
import { withTownOfCompany } from './towns.ts';
import { withUsualCorrection } from './usualCorrections.ts';
import { withUsualForms } from './usualForms.ts';

const readShorter = createReader(politeness, rewordings);
const readTask = createReader(hiddenQuestions, tasks);
const readReport = createReader(reports);
const readMessage = createReader(notes, contacting);
/** Read after changes, which are more specific. */
const readOtherRequest = createReader(newRecords, appointments, other);
const readFact = createReader(facts);

/** Matches polite words at the end, except in messages and notes, which can end with them. */
const politeEnd =
  /(?<!^(?:text|message|sms|tell|e-?mail|send|write|whatsapp|note|remind .* that)\b.*|\bnotes?\b.*)(?<=\S .*?)(?:[\s,]+(?:please|pls|thank you|thanks|thx|cheers|actually|(?<!\b(?:i['’]?m|say|so|very) )sorry|very much|so much|a lot|if (?:you can|possible)|at the moment|or so))+(?=[\s.!]*$)/iu;
/** Matches words without a meaning in requests, as in "book it anyway on Tuesday". */
const particles =
  /(?<=^(?:create|add|new|book|schedule|remind|put(?! (?:the|my|our)\b)|change|move)\b.*)[\s,]+(?:any ?way|instead|then|so|please)(?=[\s.!]*$| (?:on |for |at |by |the )?(?:\p{L}+day|today|tomorrow|time)(?!\p{L}))/giu;

/** Removes polite words, which can follow one another, as in "hi, could you please". */
function toShortRequest(spoken: string): string {
  const text = spoken.replace(politeEnd, '').replace(particles, '');
  const shorter = readShorter(new Sentence(text));
  return shorter === undefined || shorter === text ? text : toShortRequest(shorter);
}

const weekday = '(?:mon|tues|wednes|thurs|fri|satur|sun)day';
const reportedDay = new RegExp(`(?<=^(?=.*\\blog an? )[^,]*?)(?<!last )(?:on )?(?=${weekday}(?!\\p{L}))`, 'iu');
/** Mobile numbers begin with 08 in Ireland. */
const landline = /(?<=^Change .*)\bmobile(?: number)?(?=.* to (?!\(?(?:\+353[\s(]*|0)8)[+\d(][\d\s()-]{6,}$)/i;

function toCommand(text: string): string {
  const sentence = new Sentence(text);
  // In "met Una, she wants a quote, remind me on Friday", the user only wants the reminder.
  const readNews = (read: typeof readReport) => (findRequestAfterNews(text) ? undefined : read(sentence));
  const request =
    toNewRecord(text) ??
    readTask(sentence) ??
    readNews(readReport) ??
    readMessage(sentence) ??
    readChange(text) ??
    readOtherRequest(sentence) ??
    readNews(readFact) ??
    withTownOfCompany(text);
  return (
    request
      // A capital would make the verb a name.
      .replace(/(?<=^Remind me to )\p{Lu}(?=\p{Ll}+ )/u, (letter) => letter.toLowerCase())
      // "Just left Ballymore., Aoife wants a quote"
      .replace(/(?<=\p{L}\.),(?= (?!log an? )\p{L})/gu, '')
      // In reports, "Monday" is the last one.
      .replace(reportedDay, 'last ')
      .replace(/\bmob(?:ile)?\b/i.test(text) ? /(?!)/ : landline, 'office number')
  );
}

/** Steps that only write values in the usual way. */
const valueSteps = [
  withSpelledNames,
  withPhoneNumbers,
  withEmailAddresses,
  withHundreds,
  withDigitalTimes,
  withTotalPrice,
  withoutRetractions,
];

const applyAll = (steps: readonly ((text: string) => string)[], written: string): string =>
  steps.reduce((text, apply) => apply(text), written);

/**
 * Turns a request in free words into a plain one: applies the user's own corrections, removes polite words, and begins
 * with a usual command. Returns other utterances unchanged.
 */
export const toPlainRequest = (written: string): string =>
  applyAll(
    [
      withUsualForms,
      withUsualCorrection,
      toShortRequest,
      withDirectSpeech,
      ...valueSteps,
      withNamedDay,
      withoutContact,
      withPauseAfterNews,
      toCommand,
    ],
    written,
  );

/** Writes the values in a text in the usual way, but doesn't look for a request. */
export const withPlainValues = (written: string): string =>
  applyAll([withUsualForms, withUsualCorrection, ...valueSteps], written);
