import type { JsonObject } from '../../route.ts';
import { compile, type Found, type Reader, type Slots } from '../notation.ts';
import type { Sentence } from '../sentence.ts';
import { toWords, type Word } from '../words.ts';
import { isPartOfName, startsName } from './fullNames.ts';
import { joiningWords } from './newNames.ts';

/** A value that the CRM knows for a field, such as the stage "Site survey", and the types of records that have it. */
export interface ListValue {
  /** As in the vocabulary. */
  readonly field: string;
  readonly text: string;
  readonly resources: readonly string[];
  /** The words for it: "site survey", "survey" */
  readonly phrases: readonly string[];
  /** Words for a person with this job title: "the finance guy" */
  readonly nicknames?: readonly string[];
}

/** Lists of the fields that users mention by their values, by type. */
const lists: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  accounts: { Type: 'ACCOUNT_TYPE', Industry: 'INDUSTRY', Tier: 'ACCOUNT_TIER' },
  opportunities: { Stage: 'SALES_STAGE' },
  leads: { Rank: 'LEAD_RANK', Status: 'LEAD_STATUS', Source: 'LEAD_SOURCE' },
  tasks: { Priority: 'PRIORITY', Status: 'ACTIVITY_STATUS' },
  appointments: { Type: 'ACTIVITY_TYPE' },
  callReports: { Type: 'ACTIVITY_TYPE' },
};

/** Words for values that no list contains. */
const otherWords: Readonly<Record<string, string>> = {
  client: 'customer',
  cold: 'cool',
  visit: 'site visit',
  visited: 'site visit',
  met: 'meeting',
  saw: 'meeting',
  spoke: 'call',
  talked: 'call',
  talking: 'call',
  speaking: 'call',
  called: 'call',
  phone: 'call',
  ring: 'call',
  meet: 'meeting',
  rang: 'call',
  'no answer': 'call',
  'could not reach': 'call',
  'could not get hold of': 'call',
  'could not get through to': 'call',
  'did not answer': 'call',
  'did not pick up': 'call',
  'not answering': 'call',
  'not picking up': 'call',
  'went to voicemail': 'call',
  'went straight to voicemail': 'call',
  'rang out': 'call',
  spoken: 'call',
  emailed: 'email',
  'no reply': 'call',
  'left a voicemail': 'call',
  voicemail: 'call',
  'left a message': 'call',
  'trade fair': 'trade show',
  fair: 'trade show',
  urgent: 'high',
  reopen: 'not started',
  uncancel: 'not started',
  qualify: 'qualified',
  important: 'high',
};
const pastVerbs = new Set([
  'visited',
  'met',
  'saw',
  'spoke',
  'spoken',
  'speaking',
  'talked',
  'talking',
  'called',
  'rang',
  'emailed',
]);
const missedCalls = new Set([
  'no answer',
  'no reply',
  'did not answer',
  'did not pick up',
  'not answering',
  'not picking up',
  'went to voicemail',
  'went straight to voicemail',
  'rang out',
  'left a voicemail',
  'voicemail',
  'left a message',
]);
const unreached = new Set(['could not reach', 'could not get hold of', 'could not get through to']);
const isUrgent = (word = '') => otherWords[word] === 'high';

/** Words in values that mean nothing on their own, as in "Fish and seafood" or "Site visit" */
const commonWords = new Set(
  'a and no not of on up in with processing sale site visit follow food cold storage'.split(' '),
);

const toSingular = (phrase: string) => phrase.replace(/ies$/, 'y').replace(/(?<=[^s])s$/, '');
const toPhrase = (text: string) =>
  toWords(text)
    .map((word) => word.text)
    .join(' ');

/** Returns the words for each value: its text, its code, their parts, and each word that no other value has. */
function toValues(type: string, field: string, entries: readonly JsonObject[]): readonly ListValue[] {
  const texts = entries.map(({ Meaning }) => toPhrase(`${Meaning}`));
  return entries.map(({ LookupCode, Meaning }, index) => {
    const isOwn = (word: string) =>
      !commonWords.has(word) && texts.every((text, at) => at === index || !text.split(' ').includes(word));
    const code = `${LookupCode}`.replaceAll('_', ' ').toLowerCase();
    const text = texts[index] ?? '';
    // In "from the trade fair", "trade" alone isn't a source.
    const parts = field === 'Source' ? [] : [...text.split(' and '), ...text.split(' ').filter(isOwn)];
    // "A" alone isn't a tier.
    const phrases = text.length === 1 ? [`${field} ${text}`.toLowerCase()] : [text, code, ...parts];
    return { field, text: `${Meaning}`, resources: [type], phrases: [...new Set(phrases)] };
  });
}

const peopleWords = ['guy', 'man', 'woman', 'lady', 'lad', 'person', 'people', 'one', 'fella', 'side'];

/** "The finance guy", if only one title contains "finance" */
function nicknamesOf(title: string, titles: readonly string[]): readonly string[] {
  const isOwn = (word: string) => titles.filter((each) => toPhrase(each).split(' ').includes(word)).length === 1;
  const areas = toPhrase(title)
    .split(' ')
    .filter((word) => !/^(?:head|of|managing)$/.test(word) && !usualTitles.has(word) && isOwn(word));
  return areas.flatMap((area) => [
    ...peopleWords.map((word) => `${area} ${word}`),
    `in charge of ${area}`,
    `responsible for ${area}`,
    `looks after ${area}`,
  ]);
}

/** Collects the values of all lists, and the job titles of contacts. */
export function collectListValues(recordsOf: (resource: string) => readonly JsonObject[]): readonly ListValue[] {
  const entriesOf = (list: string) => recordsOf('lookups').filter(({ LookupType }) => LookupType === list);
  // "Won" is a stage, too, but "won deals" are those with this status.
  const statuses = entriesOf('OPPORTUNITY_STATUS').map(({ LookupCode }) => LookupCode);
  const valuesOf = (list: string) => entriesOf(list).filter(({ LookupCode }) => !statuses.includes(LookupCode ?? null));
  const titles = [...new Set(recordsOf('contacts').flatMap(({ JobTitle }) => (JobTitle ? `${JobTitle}` : [])))];
  return [
    ...Object.entries(lists).flatMap(([type, fields]) =>
      Object.entries(fields).flatMap(([field, list]) => toValues(type, field, valuesOf(list))),
    ),
    ...titles.map((text) => ({
      field: 'JobTitle',
      text,
      resources: ['contacts'],
      phrases: [toPhrase(text)],
      nicknames: nicknamesOf(text, titles),
    })),
  ];
}

const maxLength = 5;

const isLeadSource = ({ field }: ListValue) => field === 'Source';
const ofTypes =
  (...types: readonly string[]) =>
  (value: ListValue) =>
    !isLeadSource(value) && value.resources.some((type) => types.includes(type));

/** Reads one of the values that meet a condition: "prospect", or with `isPlural`, "prospects". */
const readValue =
  (isWanted: (value: ListValue) => boolean, isPlural = false): Reader =>
  (sentence, at) => {
    const { listValues } = sentence.context.names;
    for (let end = Math.min(at + maxLength, sentence.words.length); end > at; end--) {
      const said = sentence.wordsOf(at, end);
      const phrase = isPlural ? toSingular(said) : (otherWords[said] ?? said);
      if (
        (isPlural && phrase === said) ||
        isPartOfName(sentence, at, end) ||
        startsName(sentence, ['opportunities', 'leads'], at, end)
      )
        continue;
      const isSaid = (each: string) =>
        isPlural ? toSingular(each) === (otherWords[phrase] ?? phrase) : each === phrase;
      const values = listValues.filter(
        (value) => isWanted(value) && [...value.phrases, ...(value.nicknames ?? [])].some(isSaid),
      );
      const [value] = values;
      if (!value) continue;
      const resources = values.filter(({ text }) => text === value.text).flatMap((each) => each.resources);
      return [{ end, found: [{ slot: 'listValue', value: { ...value, resources }, from: at, to: end }] }];
    }
    sentence.noteFailure(at);
    return [];
  };

const usualTitles = new Set(
  (
    'ceo cfo cto coo md owner director engineer accountant chef secretary supervisor foreman technician manager buyer driver cook baker ' +
    'butcher brewer mechanic electrician plumber fitter operator assistant receptionist planner lead'
  ).split(' '),
);

/** First words of other titles: "production manager" */
const workAreas = new Set(
  'production sales purchasing operations marketing office store warehouse general maintenance quality'.split(' '),
);

/** Reads a job title that no contact has yet, if its last word is in others: "production manager" */
const newJobTitle: Reader = (sentence, at) => {
  const titles = sentence.context.names.listValues.filter(({ field }) => field === 'JobTitle');
  const isLast = ({ text }: Word) =>
    usualTitles.has(text) || titles.some(({ phrases }) => phrases.some((title) => title.endsWith(` ${text}`)));
  const isPart = ({ text }: Word, index: number) =>
    /^\p{L}/u.test(text) && !joiningWords.has(text) && !sentence.followsComma(at + index + 1);
  // "Maintenance" is the last word of "head of maintenance", but not of "maintenance manager".
  // "Head of production"
  const [, , area] = sentence.wordsOf(at, at + 2) === 'head of' ? sentence.words.slice(at, at + 3) : [];
  const last = area
    ? at + 2
    : sentence.words.findLastIndex(
        (word, index) => index >= at && index < at + 3 && isLast(word) && sentence.words.slice(at, index).every(isPart),
      );
  const isCustomer = sentence.read('companyStart', at).length > 0 || sentence.read('person', at).length > 0;
  if (last < 0 || isCustomer) return [];
  const text = sentence.textOf(at, last + 1).replace(/^./u, (letter) => letter.toUpperCase());
  const value: ListValue = { field: 'JobTitle', text, resources: ['contacts'], phrases: [] };
  return [{ end: last + 1, found: [{ slot: 'listValue', value, from: at, to: last + 1 }] }];
};

const types = [...Object.keys(lists), 'contacts'];

const readVerb =
  (verb: string, slot: string): Reader =>
  (sentence, at) =>
    sentence.words[at]?.text === verb ? sentence.read(slot, at) : [];

const readUnavailable = compile(
  "(('s|are) [still|probably] (not (there|in|available|answering)|busy|engaged|in a meeting|at lunch|on the other line)|" +
    'will (call|ring|phone) [me|us] back|will get back to (me|us)) [later|[on|in] ({days}|{partOfDay})]',
);

/** Returns the type of a report on a call that only its result describes. */
function findCallType({ context }: Sentence, at: number): readonly Found[] {
  const value = context.names.listValues.find((each) => ofTypes('callReports')(each) && each.phrases.includes('call'));
  return value ? [{ slot: 'listValue', value, from: at, to: at + 1 }] : [];
}

const readAnyValue = readValue(ofTypes(...types));
const readReportType = readValue(ofTypes('callReports'));

/** Slots such as "{leadsValue}" for the values that leads can have, and "{accountsByValue}" as in "prospects" */
export const listValueSlots: Slots = {
  /** "3" is only a priority next to this word. */
  anyValue: (sentence, at) => (/^\d+$/.test(sentence.words[at]?.text ?? '') ? [] : readAnyValue(sentence, at)),
  anyByValue: readValue(ofTypes(...types), true),
  /** "A customers", "tier B accounts" */
  tier: (sentence, at) => {
    const { listValues } = sentence.context.names;
    const value = listValues.find(
      ({ field, text }) => field === 'Tier' && text.toLowerCase() === sentence.words[at]?.text,
    );
    const isBeforeType = /^(?:customers|accounts|clients|companies|prospects)$/.test(
      sentence.words[at + 1]?.text ?? '',
    );
    return value && isBeforeType ? [{ end: at + 1, found: [{ slot: 'listValue', value, from: at, to: at + 1 }] }] : [];
  },
  /** "Partner", "partners" and "call" only mean this after "from". */
  leadSource: (sentence, at) =>
    [readValue(isLeadSource), readValue(isLeadSource, true)].flatMap((read) => read(sentence, at)),
  /** "Web leads", but "service leads" have this word in their names. */
  knownSource: (sentence, at) =>
    sentence.words[at]?.text === 'call' || sentence.read('record', at).length > 0
      ? []
      : sentence.read('leadSource', at),
  jobTitle: (sentence, at) => {
    const known = sentence.read('contactsValue', at);
    return known.length > 0 ? known : newJobTitle(sentence, at);
  },
  /** The field with a value, as in "is it in negotiation?" */
  fieldOfValue: (sentence, at) =>
    sentence.read('anyValue', at).map(({ end, found }) => ({
      end,
      found: found.map((each) => ({ ...each, slot: 'field', value: (each.value as ListValue).field })),
    })),
  /** "Finance" in "who does the finance", if only one title contains it */
  areaOfWork: (sentence, at) => {
    const area = sentence.wordsOf(at, at + 1);
    const value = sentence.context.names.listValues.find(({ nicknames }) => nicknames?.includes(`looks after ${area}`));
    return value ? [{ end: at + 1, found: [{ slot: 'listValue', value, from: at, to: at + 1 }] }] : [];
  },
  /** "The plant manager", who's a contact of the company that the conversation is about. */
  jobHolder: (sentence, at) =>
    sentence.words[at]?.text !== 'the'
      ? []
      : sentence.read('contactsValue', at + 1).map(({ end }) => {
          const value = { text: sentence.textOf(at, end), resources: ['contacts'], isWhole: true };
          return { end, found: [{ slot: 'jobHolder', value, from: at, to: end }] };
        }),
  /** Not in "who is the account owner", which asks for a field. */
  wantedTitle: (sentence, at) =>
    sentence.words[at]?.text === 'new'
      ? []
      : sentence.read('field', at).length > 0
        ? sentence.read('contactsValue', at)
        : sentence.read('jobTitle', at),
  /** Without a word before it, as in "Dave Murphy owner" */
  /** Not "new lead", although people can be a "lead". */
  clearJobTitle: (sentence, at) =>
    sentence.read('jobWord', at).length > 0 && !/^leads?$/.test(sentence.words[at]?.text ?? '')
      ? sentence.read('jobTitle', at)
      : [],
  /** Words of job titles, which aren't a part of people's names: "Mary Byrne head of sales" */
  jobWord: (sentence, at) =>
    [usualTitles, workAreas].some((words) => words.has(sentence.words[at]?.text ?? '')) ||
    sentence.context.names.listValues.some(
      ({ field, phrases }) =>
        field === 'JobTitle' && phrases.some((title) => title.split(' ').includes(sentence.wordsOf(at, at + 1))),
    )
      ? [{ end: at + 1, found: [] }]
      : [],
  /** The only priority that needs no "priority" after it. */
  urgent: (sentence, at) => (isUrgent(sentence.words[at]?.text) ? sentence.read('tasksValue', at) : []),
  /** "Reopen it" */
  reopen: (sentence, at) => ['reopen', 'uncancel'].flatMap((verb) => readVerb(verb, 'tasksValue')(sentence, at)),
  /** "It's still on" after a cancellation */
  stillOn: (sentence, at) => {
    const isOn = /^(?:still on|on again|back on)$/.test(sentence.wordsOf(at, at + 2));
    const value = sentence.context.names.listValues.find(({ phrases }) => isOn && phrases.includes('not started'));
    return value ? [{ end: at + 2, found: [{ slot: 'listValue', value, from: at, to: at + 2 }] }] : [];
  },
  /** "Qualify it" */
  qualify: readVerb('qualify', 'leadsValue'),
  /** "Who should I call today?" Tasks can be about calls, but not about visits. */
  callVerb: (sentence, at) =>
    /^(?:call|ring|phone)$/.test(sentence.words[at]?.text ?? '') ? sentence.read('appointmentsValue', at) : [],
  /** "What calls do I have today?" */
  callNoun: (sentence, at) => (sentence.words[at]?.text === 'calls' ? sentence.read('appointmentsByValue', at) : []),
  /** "Visit them on Friday" */
  siteVisit: readVerb('visit', 'appointmentsValue'),
  /** Phrases for a visit or call that is over: "I met Gerard" */
  pastVisit: (sentence, at) =>
    pastVerbs.has(sentence.words[at]?.text ?? '') ? sentence.read('callReportsValue', at) : [],
  /** Results of a call that wasn't answered: "no answer", "left a message" */
  unreached: (sentence, at) =>
    sentence.read('callReportsValue', at).filter(({ end }) => unreached.has(sentence.wordsOf(at, end))),
  missedCall: (sentence, at) =>
    sentence.read('callReportsValue', at).filter(({ end }) => missedCalls.has(sentence.wordsOf(at, end))),
  /** Why the user has only talked to somebody else: "he's not there", "she'll call back" */
  unavailable: (sentence, at) =>
    readUnavailable(sentence, at).map(({ end }) => ({ end, found: findCallType(sentence, at) })),
  /** "Left" in "left him a voicemail", which is the result of a call */
  left: (sentence, at) => {
    const { words } = sentence;
    const found = findCallType(sentence, at);
    return words[at]?.text === 'left' ? [{ end: at + 1, found }] : [];
  },
  ...Object.fromEntries(
    types.flatMap((type) => [
      [`${type}Value`, readValue(ofTypes(type))],
      [`${type}ByValue`, readValue(ofTypes(type), true)],
    ]),
  ),
  /** A "call report" can also be about a visit. */
  callReportsValue: (sentence, at) =>
    /^call reports?$/.test(sentence.wordsOf(at, at + 2)) ? [] : readReportType(sentence, at),
};
