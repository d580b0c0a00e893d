import type { JsonObject } from '../../route.ts';
import { knownWords, type Reader, type Reading, type Slots } from '../notation.ts';
import type { Sentence } from '../sentence.ts';
import { joinWords, toWords, type Word } from '../words.ts';
import { isPartOfName, startsName } from './fullNames.ts';
import { collectListValues, type ListValue } from './listValues.ts';

/** Names and values that the CRM knows. */
export interface Names {
  /** By type, each between bars, as in "| gerard hanley | helen power |". "towns" are those of customers. */
  readonly phrases: Readonly<Record<string, string>>;
  /** Spelling of each word in the names of customers and colleagues: "O’Sullivan" for "osullivan" */
  readonly spellings: ReadonlyMap<string, string>;
  readonly listValues: readonly ListValue[];
}

export const noNames: Names = { phrases: {}, spellings: new Map(), listValues: [] };

/** A name in a sentence, and the types whose records have it. */
export interface Name {
  readonly text: string;
  readonly resources: readonly string[];
  /** True for "Gerard Hanley" and false for "Gerard" */
  readonly isWhole: boolean;
}

const activityTypes: Readonly<Record<string, string>> = {
  tasks: 'TASK',
  appointments: 'APPOINTMENT',
  callReports: 'CALLREPORT',
};
const nameAttributes: Readonly<Record<string, string>> = {
  contacts: 'ContactName',
  accounts: 'OrganizationName',
  opportunities: 'Name',
  leads: 'Name',
  products: 'Name',
  activities: 'Subject',
  resources: 'PartyName',
};

const toText = (name: string) => joinWords(toWords(name));

/** Records never change, since each write replaces them. So their words only need to be read once. */
const wordsByRecord = new WeakMap<JsonObject, string>();

function wordsOf(record: JsonObject, attribute: string): string {
  const known = wordsByRecord.get(record);
  if (known !== undefined) return known;
  const words = toText(`${record[attribute] ?? ''}`);
  wordsByRecord.set(record, words);
  return words;
}

/** Collects the names of all records. */
export function collectNames(recordsOf: (resource: string) => readonly JsonObject[]): Names {
  const join = (names: readonly string[]) => `| ${[...new Set(names)].join(' | ')} |`;
  const namesOf = (resource: string, type?: string) =>
    recordsOf(resource).flatMap((record) =>
      type && record.ActivityFunctionCode !== type ? [] : [wordsOf(record, nameAttributes[resource] ?? '')],
    );
  const customers = [...recordsOf('accounts'), ...recordsOf('contacts')];
  const placesOf = (attribute: string) =>
    [...new Set(customers.map((record) => record[attribute]))].map((place) => toText(`${place ?? ''}`));
  const counties = placesOf('County').map((county) => county.replace(/^co /, ''));
  // Towns on the map, also without customers: "Dublin, Co. Dublin, Ireland"
  const mapTowns = recordsOf('mapAddresses').flatMap(
    ({ fullAddress }) => /^([^,]+), Co\. [^,]+, \D+$/.exec(`${fullAddress}`)?.[1] ?? [],
  );
  const companies = namesOf('accounts');
  // "Dunmore" is short for the Dunmore Bakery Group if there are no customers in that town.
  const isOther = (town: string) =>
    counties.includes(town) || companies.some((company) => company.startsWith(`${town} `));
  const phrases = {
    ...Object.fromEntries(Object.keys(nameAttributes).map((resource) => [resource, join(namesOf(resource))])),
    ...Object.fromEntries(
      Object.entries(activityTypes).map(([type, code]) => [type, join(namesOf('activities', code))]),
    ),
    towns: join([...placesOf('City'), ...mapTowns.map(toText).filter((town) => !isOther(town))]),
    counties: join(counties),
  };
  const nameWords = [...customers, ...recordsOf('resources')].flatMap(({ ContactName, OrganizationName, PartyName }) =>
    `${ContactName ?? OrganizationName ?? PartyName}`.split(' '),
  );
  return {
    phrases,
    spellings: new Map([...new Set(nameWords)].map((word) => [toText(word), word])),
    listValues: collectListValues(recordsOf),
  };
}

const isCustomer = ({ phrases }: Names, word: string) =>
  [phrases.contacts, phrases.accounts].some((names) => names?.includes(` ${word} `));

/** "O sullivan" and "o keeffes" are single words. */
const joinNames = (words: readonly Word[], { spellings }: Names): readonly Word[] =>
  words.flatMap((word, at) => {
    const [previous, next] = [words[at - 1], words[at + 1]];
    const isName = ({ text }: Word) => spellings.has(`o${text}`) || spellings.has(`o${text.replace(/s$/, '')}`);
    if (previous?.text === 'o' && isName(word)) return [];
    return word.text === 'o' && next && isName(next)
      ? [{ text: `o${next.text}`, from: word.from, to: next.to }]
      : [word];
  });

/** Adds the apostrophes that speech doesn't have: "marys number" is "mary's number", and "o sullivan" is one name. */
export const addApostrophes = (words: readonly Word[], names: Names): readonly Word[] =>
  joinNames(words, names).flatMap((word) => {
    const { text, from, to } = word;
    const owner = text.slice(0, -1);
    const isOwner = text.endsWith('s') && !knownWords.has(text) && !isCustomer(names, text) && isCustomer(names, owner);
    return isOwner
      ? [
          { text: owner, from, to: to - 1 },
          { text: "'s", from: to - 1, to },
        ]
      : [word];
  });

/** Words that are in many names, and mean nothing on their own. */
const commonWords = new Set(
  'a an the of for in on at to and with from by new next last one two three year call visit meeting task it hot cold set put make still'.split(
    ' ',
  ),
);

/** Whether one of the names contains all words, as in "the Mallow drawings task" for "Send Mallow site drawings". */
function hasWords(names: string, phrase: string): boolean {
  const words = phrase.split(' ').map((word) => ` ${word} `);
  return (
    words.length > 1 &&
    words.every((word) => names.includes(word)) &&
    names.split('|').some((name) => words.every((word) => name.includes(word)))
  );
}

/** Returns the types with a record whose name contains this phrase. */
const findTypes = ({ phrases }: Names, types: readonly string[], phrase: string, isTopic: boolean) =>
  phrase.split(' ').every((word) => commonWords.has(word) || /^\d+$/.test(word))
    ? []
    : types.filter((type) => {
        // Subjects consist of ordinary words, so a part of them could mean anything.
        const isWhole = type === 'towns' || type === 'counties' || (type in activityTypes && !isTopic);
        const names = phrases[type] ?? '';
        // "Compressor deals", "deals for compressors" and "tasks about price lists"
        const isOtherNumber =
          (type === 'leads' || type === 'opportunities' || (type === 'tasks' && isTopic)) &&
          (names.includes(` ${phrase}s `) || (phrase.endsWith('s') && names.includes(` ${phrase.slice(0, -1)} `)));
        return (
          isOtherNumber ||
          names.includes(isWhole ? `| ${phrase} |` : ` ${phrase} `) ||
          (isTopic && hasWords(names, phrase))
        );
      });

const dealTypes = ['opportunities', 'leads', 'products'];
const prepositions = /^(?:for|at|with|from|to|of|in|on|by) /;
/** In "at Kerrigan's on Friday", nothing follows that could belong to Kerrigan. */
const wordsAfterPlaces = new Set(
  'on at by about to for from with and then now today tomorrow tonight this next again please'.split(' '),
);
const lengths = [12, 11, 10, 9, 8, 7, 6, 5, 4, 3, 2, 1];

/** Reads a name, or only some of its words, as in "Kerrigan" or "creamery". */
const readName =
  (slot: string, types: readonly string[], isTopic = false): Reader =>
  (sentence, at) => {
    const readings = lengths.flatMap((length) => {
      const end = at + length;
      const words = sentence.words.slice(at, end);
      if (words.length < length || sentence.isInterrupted(at, end) || words.at(-1)?.text === "'s") return [];
      const phrase = joinWords(words);
      const { phrases, spellings } = sentence.context.names;
      const allTypes = findTypes(sentence.context.names, types, phrase, isTopic);
      // "Mr Kerrigan" is no company.
      const hasTitle = allTypes.includes('contacts') && sentence.followsTitle(at);
      const resources = hasTitle ? ['contacts'] : allTypes;
      // "Plant" is a part of some names, but not in "plant manager". "Dairies" are all of them.
      const isPartOfValue =
        sentence.read('anyValue', at).some((value) => value.end > end) ||
        sentence.read('anyByValue', at).some((value) => value.end >= end);
      const isWhole = resources.some((type) => phrases[type]?.includes(`| ${phrase} |`));
      // "For Tuam Brewing" is in "Controls for Tuam Brewing Company", but it's no name.
      // Nor is "review to" in "move the review to Thursday".
      const isRest = !isWhole && (prepositions.test(phrase) || / (?:to|for|at|on|in)$/.test(phrase));
      // "Tralee cold" is in "Tralee Cold Stores", but not in "the Tralee cold room deal".
      const endsInTopic = !isWhole && length > 1 && startsName(sentence, dealTypes, end - 1, end);
      const isNoName = isRest || (endsInTopic && !startsName(sentence, resources, at, end));
      if (resources.length === 0 || isNoName || isPartOfValue || isPartOfName(sentence, at, end)) return [];
      const value: Name = {
        text: words
          .map(({ text }, index) =>
            text === "'s" ? text : (spellings.get(text) ?? sentence.textOf(at + index, at + index + 1)),
          )
          .join(' ')
          .replaceAll(" 's", "'s"),
        resources,
        isWhole,
      };
      // "The number for Kerrigan's" and "at Kerrigan's on Friday"
      const isPlace =
        sentence.words[end]?.text === "'s" &&
        (end + 1 === sentence.words.length ||
          sentence.followsComma(end + 1) ||
          wordsAfterPlaces.has(sentence.words[end + 1]?.text ?? ''));
      return [end, ...(isPlace ? [end + 1] : [])].map((next) => ({
        end: next,
        found: [{ slot, value, from: at, to: end }],
      }));
    });
    if (readings.length === 0) sentence.noteFailure(at);
    return readings;
  };

const recordTypes = ['contacts', 'accounts', 'opportunities', 'leads', 'products', ...Object.keys(activityTypes)];

export const isWhole = ({ found: [first] }: Reading): boolean => (first?.value as Name | undefined)?.isWhole === true;

/** Whether words begin the name of a person or company. "Ice" is only a part of "Ennis Ice Cream". */
const startsCustomer = (sentence: Sentence, from: number, to: number): boolean =>
  sentence.context.names.phrases.contacts?.includes(`| ${sentence.wordsOf(from, to)} `) === true ||
  sentence.read('companyStart', from).some(({ end }) => end === to);

const readAnyTopic = readName('anyTopic', recordTypes, true);
const readTown = readName('town', ['towns']);
const readAppointmentTopic = readName('appointmentTopic', ['appointments'], true);
const readVisitName = readName('visitName', ['appointments'], true);

export const nameSlots: Slots = {
  person: readName('person', ['contacts']),
  /** "Is Gerard coming to the meeting?" is answered with all who are invited. */
  someone: (sentence, at) =>
    ['person', 'colleague'].flatMap((slot) => sentence.read(slot, at).map(({ end }) => ({ end, found: [] }))),
  company: readName('company', ['accounts']),
  customer: readName('customer', ['contacts', 'accounts']),
  record: readName('record', recordTypes),
  /** "How's the tunnel freezer going" can't be about a product. */
  project: readName('project', ['opportunities', 'leads', 'tasks', 'appointments']),
  /** "The blast chiller in Mallow" for the deal "Blast chiller, Mallow" */
  dealInTown: (sentence, at) =>
    sentence.read('project', at).flatMap((deal) =>
      (sentence.words[deal.end]?.text === 'in' ? sentence.read('town', deal.end + 1) : []).flatMap(({ end }) => {
        const text = `${sentence.wordsOf(at, deal.end)} ${sentence.wordsOf(deal.end + 1, end)}`;
        const resources = ['opportunities', 'leads'].filter((type) =>
          sentence.context.names.phrases[type]?.includes(` ${text} `),
        );
        const value: Name = { text, resources, isWhole: false };
        return resources.length > 0 ? [{ end, found: [{ slot: 'dealInTown', value, from: at, to: end }] }] : [];
      }),
    ),
  /** The user's own text can follow these directly: "Note for Gerard Hanley he prefers mornings" */
  wholeName: (sentence, at) => sentence.read('record', at).filter(isWhole),
  /** The same for customers. Other names can be the beginning of that text: "New lead Blast chiller" */
  wholeCustomer: (sentence, at) => sentence.read('customer', at).filter(isWhole),
  /**
   * A customer before other words of the user, also by a part of the name: "new deal for Kerrigan cold room". But "Kerrigan
   * Motors" is another company.
   */
  clearCustomer: (sentence, at) =>
    sentence
      .read('customer', at)
      .filter(
        (reading) =>
          isWhole(reading) ||
          (startsCustomer(sentence, at, reading.end) &&
            !/^\p{Lu}/u.test(sentence.textOf(reading.end, reading.end + 1))),
      ),
  /** Some words of an activity's subject, as in "the floor plan task" */
  topic: readName('topic', Object.keys(activityTypes), true),
  anyTopic: readAnyTopic,
  /** Several words in any order, as in "the Mallow freezer retrofit" */
  clearTopic: (sentence, at) => readAnyTopic(sentence, at).filter(({ end }) => end > at + 1),
  /** "Gerard's call" for the task "Return Gerard's call" */
  ownedTopic: (sentence, at) =>
    sentence
      .read('clearTopic', at)
      .filter(({ end }) => sentence.words.slice(at, end).some(({ text }) => text === "'s")),
  /** Companies with this word in their names: "distilleries", "a distillery" */
  kindOfCompany: (sentence, at) => {
    const { text = '' } = sentence.words[at] ?? {};
    const kind = text.replace(/ies$/, 'y').replace(/s$/, '');
    const isKind = text.length > 4 && !knownWords.has(text) && !commonWords.has(kind);
    const value: Name = { text: kind, resources: ['accounts'], isWhole: false };
    return isKind && sentence.context.names.phrases.accounts?.includes(` ${kind} `)
      ? [{ end: at + 1, found: [{ slot: 'kindOfCompany', value, from: at, to: at + 1 }] }]
      : [];
  },
  kindsOfCompany: (sentence, at) => (sentence.words[at]?.text.endsWith('s') ? sentence.read('kindOfCompany', at) : []),
  /** Beginning of a company's name, unless it's a town. In "new deal Kerrigan cold room", it isn't the deal's name. */
  companyStart: (sentence, at) => {
    const { accounts, towns } = sentence.context.names.phrases;
    return [1, 2, 3, 4, 5, 6].flatMap((length) => {
      const end = at + length;
      const start = `| ${sentence.wordsOf(at, end)} `;
      const isOrdinary = towns?.includes(start) || knownWords.has(sentence.wordsOf(at, end));
      return end <= sentence.words.length && accounts?.includes(start) && !isOrdinary ? [{ end, found: [] }] : [];
    });
  },
  colleague: readName('colleague', ['resources']),
  /** "A meeting in Dunmore", if that isn't a town. */
  placeOfCompany: (sentence, at) =>
    sentence
      .read('company', at)
      .filter(({ end }) => sentence.read('companyStart', at).some((start) => start.end === end)),
  /** "Finished the site walk at Ballymore", where the report is about the customer. */
  visitName: (sentence, at) =>
    readVisitName(sentence, at).flatMap(({ end }) => (end > at + 1 ? [{ end, found: [] }] : [])),
  appointmentName: readName('appointmentName', ['appointments']),
  /** Some words of an appointment's subject, as in "move the review to Thursday". "The quote" can also be a task. */
  appointmentTopic: (sentence, at) =>
    readAppointmentTopic(sentence, at).filter(
      ({ end }) => !sentence.context.names.phrases.tasks?.includes(` ${sentence.wordsOf(at, end)} `),
    ),
  /** All appointments with the same name: "quote reviews" */
  appointmentNames: (sentence, at) =>
    lengths.flatMap((length) => {
      const end = at + length;
      const text = sentence.wordsOf(at, end).replace(/s$/, '');
      const isName =
        end <= sentence.words.length &&
        sentence.words[end - 1]?.text.endsWith('s') &&
        sentence.context.names.phrases.appointments?.includes(`| ${text} |`);
      const value: Name = { text, resources: ['appointments'], isWhole: false };
      return isName ? [{ end, found: [{ slot: 'appointmentNames', value, from: at, to: end }] }] : [];
    }),
  town: (sentence, at) => readTown(sentence, at).filter(({ end }) => !startsName(sentence, ['accounts'], at, end)),
  county: readName('county', ['counties']),
};
