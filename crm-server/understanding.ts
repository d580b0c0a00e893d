import type { JsonObject } from './route.ts';

/** A value, and the words by which it can be named. */
type Words = Readonly<Record<string, string>>;

const objects: Words = {
  accounts: 'accounts?|customers?|clients?|compan(?:y|ies)',
  contacts: 'contacts?|people|persons?',
  opportunities: 'opportunit(?:y|ies)|deals?',
  leads: 'leads?',
  tasks: 'tasks?|to-?dos?',
  appointments: 'appointments?|meetings?|visits?',
  callReports: 'call reports?|visit reports?',
  pipeline: 'pipeline',
};

const children: Words = { Note: 'notes?', Attachment: 'attachments?|files?|documents?' };

const fields: Words = {
  MobileNumber: 'mobile(?: number)?',
  PhoneNumber: '(?:tele)?phone(?: number)?',
  EmailAddress: 'e-?mail address',
  CloseDate: 'close date|closing date',
  DueDate: 'due date',
  StartDate: 'start(?: date| time)?',
  JobTitle: 'job title',
  Amount: 'amount|revenue|worth|value',
  WinProbability: 'win probability|chances?',
  Stage: 'stage',
  Status: 'status',
  Priority: 'priority',
  Owner: 'owner',
  Subject: 'subject',
  Location: 'location|place',
  City: 'town|city',
  Industry: 'industry',
};

const stopwords =
  'please|show|find|get|give|list|open|tell|display|search|look|for|me|my|the|an?|all|any|some|of|to|in|on|at|with|from|about|' +
  'is|are|was|do|does|have|has|i|we|you|it|that|this|which|what|who|whose|when|where|how|much|many|and|up|named|called|' +
  'create|add|new|make|log|her|his|their|its|him|them|call|phone|ring|text|email|e-mail|mail|send|edit|change|update|attach|' +
  'closing|due|starting|s|need|want|would|like|can|could|there|be|now|next|current|another|one|overdue|late|related|smart';

/** What the user wants. The first that fits counts. */
const intents: readonly (readonly [RegExp, string])[] = [
  [/\b(?:brief(?:ing)?|start my day)\b/, 'Sales Briefing'],
  [/^(?:help|what can (?:i|you))\b/, 'Help'],
  [/\b(?:scan)\b.*\bcard\b/, 'Scan Card'],
  [/^(?:please )?(?:attach|upload)\b/, 'Attach File'],
  [/^(?:please )?(?:create|add|new|make|log|schedule|remind)\b|\bcreate an?\b/, 'Create Sales Records'],
  [/^(?:please )?(?:edit|change|update)\b/, 'Update Sales Records'],
  [/^(?:please )?(?:call|phone|ring)\b(?! reports?)/, 'Call'],
  [/^(?:please )?(?:e-?mail|mail|write to)\b/, 'Send Email'],
  [/^(?:please )?(?:text|sms)\b/, 'Send SMS'],
  [/\banother\b/, 'Get Another'],
  [/\bsmart lists?\b/, 'Smart List'],
  [/\b(?:her|his|their|its|related)\b/, 'Get In Context'],
];

const answers: readonly (readonly [RegExp, string])[] = [
  [/^(?:yes|yep|sure|ok(?:ay)?|do it|save(?: it)?)[.!]?$/, 'YES'],
  [/^(?:no|nope|not now|don.t)[.!]?$/, 'NO'],
];

const word = "[\\p{L}\\p{N}&](?:[\\p{L}\\p{N}&.'’-]*[\\p{L}\\p{N}])?";
const hours = ['one', 'two', 'three', 'four', 'five', 'six', 'seven', 'eight', 'nine', 'ten', 'eleven', 'twelve'];

const DAY = 24 * 60 * 60 * 1000;
const weekdays = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday'];

interface Span {
  readonly startDate: number;
  readonly endDate: number;
}

/** The days that a word means. The server stands in for the company's, which knows the user's time zone. */
function daysOf(words: string, now: Date): Span | undefined {
  const today = new Date(now.getFullYear(), now.getMonth(), now.getDate());
  const from = (days: number, length = 1): Span => {
    const start = new Date(today.getFullYear(), today.getMonth(), today.getDate() + days);
    const end = new Date(start.getFullYear(), start.getMonth(), start.getDate() + length);
    return { startDate: start.getTime(), endDate: end.getTime() - 1 };
  };
  const monday = -((today.getDay() + 6) % 7);
  const known: Readonly<Record<string, Span>> = {
    yesterday: from(-1),
    today: from(0),
    tomorrow: from(1),
    'last week': from(monday - 7, 7),
    'this week': from(monday, 7),
    'next week': from(monday + 7, 7),
  };
  const weekday = weekdays.indexOf(words);
  return weekday < 0 ? known[words] : from((weekday - today.getDay() + 7) % 7 || 7);
}

interface Found {
  readonly entity: string;
  readonly value: string | JsonObject;
  readonly from: number;
  readonly words: string;
}

/** Finds what a table names, and takes it out of the text, so that nothing is found twice. */
class Reader {
  readonly found: Found[] = [];
  rest: string;

  constructor(readonly query: string) {
    this.rest = query;
  }

  take(
    entity: string,
    pattern: string,
    toValue: (words: string, written: string) => string | JsonObject | undefined,
  ): void {
    for (const match of this.rest.matchAll(new RegExp(`(?<![\\p{L}\\p{N}])(?:${pattern})(?![\\p{L}\\p{N}])`, 'giu'))) {
      const [words] = match;
      const value = toValue(words.toLowerCase(), words);
      if (value === undefined) continue;
      this.found.push({ entity, value, from: match.index, words });
      this.rest =
        this.rest.slice(0, match.index) + ' '.repeat(words.length) + this.rest.slice(match.index + words.length);
    }
  }

  takeAll(entity: string, words: Words): void {
    for (const [value, pattern] of Object.entries(words)) this.take(entity, pattern, () => value);
  }
}

const timeOf = (words: string, now: Date): JsonObject | undefined => {
  const [, hour = '', minute = '0', half] = /(\d{1,2})(?::(\d\d))?\s*(am|pm)?/.exec(words) ?? [];
  const spoken = hours.findIndex((name) => words.endsWith(name)) + 1;
  const said = spoken || Number(hour);
  // Nobody calls a customer at three in the night.
  const isAfternoon = half === 'pm' || (!half && said < 7);
  const time = (half ? said % 12 : said) + (isAfternoon ? 12 : 0);
  const date = new Date(now.getFullYear(), now.getMonth(), now.getDate(), time, Number(minute)).getTime();
  return { entityName: 'TIME', date, hasTime: true };
};

/**
 * What the assistant service of a company makes of an utterance: what it wants, and the records, fields, dates and names in it.
 * This one knows some English words and takes the rest for names.
 */
export function understand(query: string, now = new Date()): JsonObject {
  const said = query.trim().toLowerCase();
  const answer = answers.find(([pattern]) => pattern.test(said))?.[1];
  const intent = intents.find(([pattern]) => pattern.test(said))?.[1];
  const reader = new Reader(query);
  const quoted = (words: string) => ({ originalString: words });

  if (answer) reader.take('Q_YesNo', '.+', () => answer);
  reader.take('VK_Followup', 'follow[- ]?ups?', () => 'Followup');
  reader.takeAll('VK_StandardFields', fields);
  reader.takeAll('VK_StandardObjects', objects);
  reader.takeAll('VK_StandardChild', children);
  if (intent === 'Attach File') reader.take('VK_EmailFields', 'attach|upload', () => 'Attachment');
  reader.take('VK_AppointmentNextCurrent', 'next(?! week)|current|now', (words) =>
    words === 'next' ? 'next' : 'current',
  );
  reader.take('VK_Overdue', 'overdue|late', () => 'overdue');
  reader.take('DURATION', '(?:last|this|next) week', (words) => {
    const days = daysOf(words, now);
    return days && { ...quoted(words), entityName: 'DURATION', ...days };
  });
  reader.take('DATE', `yesterday|today|tomorrow|${weekdays.join('|')}`, (words) => {
    const days = daysOf(words, now);
    return days && { ...quoted(words), entityName: 'DATE', date: days.startDate + DAY / 2, ...days };
  });
  reader.take('TIME', `at (?:\\d{1,2}(?::\\d\\d)?(?:\\s*[ap]m)?|${hours.join('|')})|\\d{1,2}:\\d\\d`, (words) => ({
    ...quoted(words),
    ...timeOf(words, now),
  }));
  reader.take('NUMBER', '\\d{2,}(?:[.,]\\d+)*', (words) => ({
    ...quoted(words),
    entityName: 'NUMBER',
    number: Number(words.replaceAll(',', '')),
  }));
  reader.take('VK_Operators', 'above|over|below|under|after|before', (words) => words);
  reader.take('STOPWORDS', stopwords, (words) => words);
  if (!answer && !/^\s*\d+\s*$/.test(query)) {
    reader.take('VK_RecordName', `${word}(?: ${word})*`, (_, written) => written);
  }
  return toAnswer(
    query,
    intent ?? (reader.found.some(({ entity }) => entity === 'VK_StandardFields') ? 'Get Fields' : 'Get Sales Records'),
    reader.found,
  );
}

function toAnswer(query: string, intent: string, found: readonly Found[]): JsonObject {
  const entities = [...new Set(found.map(({ entity }) => entity))];
  const of = (entity: string) =>
    found.filter((match) => match.entity === entity).sort((one, other) => one.from - other.from);
  const matches = entities.map((entity) => [
    entity,
    of(entity).map(({ value, from, words }) => ({
      beginOffset: from,
      endOffset: from + words.length,
      entityName: entity,
      originalString: words,
      type: entity,
      value,
      primaryLanguageValue: value,
      canonicalName: typeof value === 'string' ? value : words,
    })),
  ]);
  return {
    query,
    entityMatches: Object.fromEntries(entities.map((entity) => [entity, of(entity).map(({ value }) => value)])),
    fullEntityMatches: Object.fromEntries(matches),
    intentMatches: { summary: [{ score: 1, intent }] },
  };
}
