import { compile, knownWords, type Reader, type Slots } from '../notation.ts';
import type { Sentence } from '../sentence.ts';
import { findNameWord } from '../spelling.ts';
import type { Word } from '../words.ts';
import type { Name } from './names.ts';

/**
 * Words that join others, or stand for them. A new name ends before them, so that no detail of the record ends up in
 * its name, known or not.
 */
export const joiningWords = new Set(
  (
    'a about above after again all also an and any are as asap at based be because before below beside between but by called can could ' +
    'did do does during each early either every except for from had has have he her here him his i if in into is it its just later like ' +
    'located maybe me my named near no not now of off on only or our over per please probably really she should since so somewhere soon ' +
    'thank thanks cheers than that the their them then there they this to today together tomorrow tonight too under unless until urgent urgently via was ' +
    'we were what when where which while who whose with within without would yesterday you your'
  ).split(' '),
);
const articles = new Set(['the', 'a', 'an', 'our', 'their']);
/** Joining words with which a name can begin. */
const firstWords = new Set([...articles, 'his', 'her']);
const prepositions = new Set('for in at on of to from with near above below beside between under'.split(' '));
const readTown = compile('{town}|{county}');
/** After the name of a company that the CRM doesn't know, as in "Harbour Fish, they want a cold store" */
const readWish = compile(
  "(they|he|she) (want(s)|need(s)|(are|'s) (looking for|interested in|after)|would like|asked (for|about))",
);

/** Whether a word can be a town without customers, and not a stage or month. */
const isNewTown = (sentence: Sentence, at: number) =>
  sentence.read('newTown', at).length > 0 &&
  ['opportunitiesValue', 'leadsValue', 'days', 'customer'].every((slot) => sentence.read(slot, at).length === 0);

interface NameOptions {
  /** Joining words that these names can contain: "Byrne and Sons" */
  readonly joins?: readonly string[];
  /** True for names such as "Blast chiller for the butter line". */
  readonly hasPlace?: boolean;
  /** True for names such as "Harbour Fish, cold store" and "Harbour Fish, they want a cold store". */
  readonly hasCommas?: boolean;
  /** Type whose records can have the same name. */
  readonly type?: string;
  /** Details of the record that no joining word begins. */
  readonly details: string;
}

/** Reads the name of a new record, up to its next detail. */
function readName({ joins = [], hasPlace = false, hasCommas = false, type = '', details }: NameOptions): Reader {
  const readDetail = compile(details);
  const wordAt = ({ words }: Sentence, at: number) => words[at]?.text ?? '';
  function endsAt(sentence: Sentence, start: number, at: number): boolean {
    const isPlace =
      hasPlace &&
      at > start &&
      (articles.has(wordAt(sentence, at)) ||
        (prepositions.has(wordAt(sentence, at)) &&
          (articles.has(wordAt(sentence, at + 1)) ||
            readTown(sentence, at + 1).length > 0 ||
            (wordAt(sentence, at) === 'in' && isNewTown(sentence, at + 1)))));
    const isWish =
      hasCommas &&
      sentence.words.some(
        (_, from) => from > start && from <= at && readWish(sentence, from).some(({ end }) => end > at),
      );
    // "Harbour Fish: cold store"
    const isColon =
      hasCommas && at > start && wordAt(sentence, at) === ':' && readDetail(sentence, at + 1).length === 0;
    if (isWish || isColon) return false;
    // "Freezer retrofit, Mallow"
    const isList = hasPlace && readTown(sentence, at).length > 0;
    // "Walk-in freezer"
    if (at > start && sentence.text[(sentence.words[at]?.from ?? 0) - 1] === '-') return false;
    return (
      (at > start && sentence.followsComma(at) && !isList && !(hasCommas && sentence.read('field', at).length === 0)) ||
      (joiningWords.has(wordAt(sentence, at)) &&
        !(joins.includes(wordAt(sentence, at)) && (at > start || firstWords.has(wordAt(sentence, at)))) &&
        !isPlace) ||
      !/^['\p{L}\d]/u.test(wordAt(sentence, at)) ||
      (readDetail(sentence, at).length > 0 && !(at === start && isKnown(sentence, at)))
    );
  }
  const isKnown = (sentence: Sentence, at: number) =>
    sentence
      .read('fullName', at)
      .some(({ end }) => sentence.context.names.phrases[type]?.includes(`| ${sentence.wordsOf(at, end)} |`));
  return (sentence, at) => {
    const end = sentence.words.findIndex((_, index) => index >= at && endsAt(sentence, at, index));
    if (end > at) sentence.secondRequest = end;
    return sentence.words.slice(at, end < 0 ? undefined : end).flatMap(({ text }, index) =>
      joiningWords.has(text)
        ? []
        : [
            {
              end: at + index + 1,
              found: [{ slot: 'text', value: sentence.textOf(at, at + index + 1), from: at, to: at + index + 1 }],
            },
          ],
    );
  };
}

const address = '{fullName}|{addressField}|{phoneNumber}|{email}|job title';

/** Details of a deal or lead, which end its name. "Hot" at the end is the rank, but "cold store" is a name. */
const dealDetails =
  '{fullName}|{companyStart}|(for|with|at) ({customer}|{him})|worth|valued|closing|closes|close|due|{amountWord}|probability|{money}|{days}|' +
  '{leadsValue} {end}|{phoneNumber}|{email}|contact [person] [is|:] ({person}|{strangerName})|{comma} {person} {end}';

const readPersonName = readName({ type: 'contacts', details: `${address}|{jobWord}|works|working|new|name` });

/** Words for places that no town list has. */
const placeWords = new Set(
  (
    'canteen office offices plant factory reception hall room boardroom gate store warehouse yard lab workshop showroom shop ' +
    'hotel fair expo market café cafe restaurant pub bar club centre center airport station site building dock pier depot entrance'
  ).split(' '),
);
const readPlace = readName({
  joins: ['the', 'our', 'their', 'his', 'her'],
  details: '{fullName}|{days}|{atTime}|about',
});

/** Words of phrases that can also be a part of the user's own appointments. */
const eventWords = new Set('sales training conference team staff office company service party'.split(' '));

/** Verbs before a time, as in "suggest Friday at 10 to Helen", and what the CRM has no records for. */
const notEvents = new Set('offer suggest propose hold keep reserve alarm timer'.split(' '));

export const newNameSlots: Slots = {
  customerName: readName({ joins: ['and', 'the', 'of'], type: 'accounts', details: address }),
  personName: readPersonName,
  /** Without "called" before it, in "add a contact there, john murphy". */
  fullPersonName: (sentence, at) =>
    readPersonName(sentence, at).filter(
      ({ end }) => end > at + 1 && sentence.words.slice(at, end).every(({ text }) => !knownWords.has(text)),
    ),
  /** A person who isn't in the CRM yet, as in "the buyer is Paul Nolan" */
  newPerson: (sentence, at) => (sentence.read('fullName', at).length > 0 ? [] : sentence.read('fullPersonName', at)),
  /** "Paul Nolan is the new buyer at Dunmore" */
  newHolder: (sentence, at) =>
    sentence.wordsOf(at, at + 6).includes(' is the new ') ? sentence.read('fullPersonName', at) : [],
  dealName: readName({ joins: ['and', 'for'], hasPlace: true, details: dealDetails }),
  /** The company of a lead can be unknown: "Cold store for Harbour Fish" */
  leadName: readName({ joins: ['and', 'for'], hasPlace: true, hasCommas: true, details: dealDetails }),
  /** After "for", a misspelled customer is more likely than a company that the CRM doesn't know. */
  newCustomer: (sentence, at) =>
    sentence.words.slice(at).some(({ text }) => findNameWord(text, sentence.context.names) !== undefined)
      ? []
      : sentence.read('leadName', at),
  /** A person who isn't in the CRM: "Anna", "Anna Murphy". Not "both", which means people whom the user has seen. */
  stranger: (sentence, at) => {
    const [first, last] = sentence.words.slice(at, at + 2);
    const isUnknown = ({ text }: Word) =>
      /^\p{L}{2,}$/u.test(text) &&
      !(text === 'both' || knownWords.has(text)) &&
      findNameWord(text, sentence.context.names) === undefined;
    if (!first || !isUnknown(first) || sentence.read('customer', at).length > 0) return [];
    const hasSurname = last && isUnknown(last) && /^\p{Lu}/u.test(sentence.textOf(at + 1, at + 2));
    return [...(hasSurname ? [{ end: at + 2, found: [] }] : []), { end: at + 1, found: [] }];
  },
  /** "John" in "contact John Murphy", but not "freezer" in "contact freezer" */
  strangerName: (sentence, at) => (/^\p{Lu}/u.test(sentence.textOf(at, at + 1)) ? sentence.read('stranger', at) : []),
  /** The name of a person who isn't in the CRM, although others may share a part of it: "Patrick", "Ronan Kelly" */
  unknownPerson: (sentence, at) =>
    [2, 1].flatMap((length) => {
      const end = at + length;
      const words = sentence.words.slice(at, end);
      const { names } = sentence.context;
      const knownNames = [...names.spellings.keys()];
      // "Tom" can be Tomasz.
      const isOther = (text: string) =>
        !knownWords.has(text) &&
        findNameWord(text, names) === undefined &&
        !knownNames.some((name) => name.startsWith(text));
      const isName = ({ text, from }: Word) =>
        /^\p{Lu}\p{Ll}/u.test(sentence.text.slice(from)) && (names.spellings.has(text) || isOther(text));
      // "Shannon Meats" may be Shannon Valley Meats.
      const isKnown = sentence
        .read('customer', at)
        .some((reading) => reading.end >= end || sentence.read('person', at).length === 0);
      if (words.length < length || !words.every(isName) || isKnown) return [];
      const value: Name = { text: sentence.textOf(at, end), resources: ['contacts'], isWhole: true };
      return [{ end, found: [{ slot: 'unknownPerson', value, from: at, to: end }] }];
    }),
  /** The part of a report about a person who isn't in the CRM. */
  unread: ({ words }, at) => (at < words.length ? [{ end: words.length, found: [] }] : []),
  /** Up to three words for the user's own appointment: "dentist", "sales training" */
  eventName: (sentence, at) =>
    [1, 2, 3].flatMap((length) => {
      const words = sentence.words.slice(at, at + length);
      const isOwn = ({ text }: Word, index: number) =>
        /^\p{L}{3,}$/u.test(text) &&
        (!knownWords.has(text) || eventWords.has(text)) &&
        !notEvents.has(text) &&
        sentence.read('customer', at + index).length === 0;
      return words.length === length && words.every(isOwn) ? [{ end: at + length, found: [] }] : [];
    }),
  /** "In the boning hall", "at plant gate two", "in the Hibernian" */
  newPlace: (sentence, at) => {
    const isName = sentence.words[at]?.text === 'the' && /^\p{Lu}/u.test(sentence.textOf(at + 1, at + 2));
    const places = readPlace(sentence, at).filter(
      ({ end }) => (isName && end > at + 1) || sentence.words.slice(at, end).some(({ text }) => placeWords.has(text)),
    );
    // "The Hibernian in Mallow"
    const ends = places.flatMap(({ end }) => [
      end,
      ...(sentence.words[end]?.text === 'in' ? sentence.read('town', end + 1).map((town) => town.end) : []),
    ]);
    return ends.map((end) => ({
      end,
      found: [{ slot: 'text', value: sentence.textOf(at, end), from: at, to: end }],
    }));
  },
  /** After "location" */
  anyPlace: readPlace,
  /** For records that have a name already, as in "call it Price list" */
  newName: readName({ joins: ['and'], hasPlace: true, details: '{days}' }),
};
