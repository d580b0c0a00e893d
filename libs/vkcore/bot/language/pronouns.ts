// The English words that the assistant's rules know. For another language, add its words here. The company's assistant
// service decides what whole sentences mean.

const employerWords = ['his', 'her', 'their'].flatMap((word) => [`${word} account`, `${word} company`]);

/** After a person, these words mean the company. "Call them" and "when did I last see them" are about the person. */
const companyWords = [
  ...['they', 'their', 'theirs', 'there', 'here'],
  ...['the', 'this', 'that', 'his', 'her', 'their'].flatMap((word) => [`${word} customer`, `${word} client`]),
  ...employerWords,
];

/** Words for a person, a company or both. In "when did we last speak", the others are the customer. */
const customerWords = ['them', 'we'];

/** "This" and "that" can mean anything. */
const pronouns = {
  feminine: ['she', 'her', 'hers'],
  masculine: ['he', 'him', 'his'],
  plural: [...companyWords, ...customerWords],
  neuter: ['it', 'its'],
} as const;

const contactWords = ['the contact', 'the person'];

const personalWords = [...pronouns.feminine, ...pronouns.masculine, ...contactWords];

/** Words that rules add where users leave them out, as in "open deals" of the customer on screen. */
export const implied = { it: 'it', one: 'one', the: 'the', their: 'their', there: 'there' } as const;

const isOneOf =
  (words: readonly string[]) =>
  (pronoun: string | undefined): boolean =>
    pronoun !== undefined && words.includes(pronoun.toLowerCase());

/** Whether a word such as "her" can only refer to a person. */
export const isPersonal = isOneOf(personalWords);

/** Whether the user means the contact of the record that the conversation is about. */
export const isContactOf = isOneOf(contactWords);

/** Whether a word such as "her" can only refer to a woman. */
export const isFeminine = isOneOf(pronouns.feminine);

/** Whether a word refers to a woman or to a man. */
export const isGendered = isOneOf([...pronouns.feminine, ...pronouns.masculine]);

/** Whether a word such as "them" can refer to several people, or to a company. */
export const isPlural = isOneOf(pronouns.plural);

/** Whether a word means a company, and not one of its people or meetings. */
export const isThere = isOneOf(['there', 'here']);

/** Whether a word means the place where the user is. */
export const isHere = isOneOf(['here']);

/** Whether a word such as "them" can also refer to a single person. */
export const canBePerson = isOneOf(customerWords);

/** Whether the user means the company itself, as in "her account". */
export const isCompanyOf = isOneOf(employerWords);

/** Whether a word such as "those" can refer to a list. */
export const isOfList = isOneOf([...pronouns.plural, 'these', 'those']);

/** Whether a condition only makes sense for a list, as in "only from January" and "the ones over 50k". */
export const limitsList = isOneOf(['only', 'just', 'these', 'those', 'them', 'ones']);

/** Whether a word such as "all" means the records of every customer. */
export const isEvery = isOneOf(['all', 'every', 'our', 'total', 'altogether', 'overall']);

/** Whether a word means that the user corrects something, as in "call Ana instead" and "sorry, the second one". */
export const isReplacement = isOneOf(['instead', 'sorry', 'actually', 'mean', 'meant', 'no']);

/** Whether a word refuses to answer a question, as in "never mind". Unlike "restart", this keeps what was before it. */
export const isNeverMind = isOneOf(['mind', 'nevermind']);

/** Whether a word adds something, as in "also for Lucia", "for Lucia as well" and "the same for the first one". */
export const isAddition = isOneOf(['also', 'too', 'well', 'same']);

/** Whether a word means one more record of the same kind, as in "a second call". */
export const isAnother = isOneOf(['another', 'second']);

/** Whether the words mean the other records, as in "what else" and "any other tasks". */
export const saysOther = (text = ''): boolean => /\b(?:else|others?|rest|remaining)\b/i.test(text);

/** Whether the words mean the first record of a day, as in "who's first". */
export const saysFirst = (text = ''): boolean => /\bfirst\b/i.test(text);

/** Whether a word repeats the last question, as in "and the third one" and "what about the third one". */
export const isContinuation = isOneOf(['and', 'about']);

/** Whether a question can only be about people or companies. */
export const isAboutPeople = isOneOf(['who']);

/** Whether a question is about the records in the chat, as in "which account". */
export const isWhich = isOneOf(['which']);

/** Whether a question has no more words of its own, as in "what did we say", unlike "what happened with". */
export const isWhat = isOneOf(['what']);

/** Whether a question begins with "what", as in "what's after that". */
export const asksWhat = (question = ''): boolean => /^what\b/i.test(question);

/** Whether a question is about several records, as in "who are the buyers". */
export const asksWhichOnes = (question = ''): boolean => / are$/i.test(question);

/** Whether a word says what a record is about, as in "it's about the quote". */
export const isTopicWord = isOneOf(['about']);

/** Whether the words can mean any phone number of a record. */
export const isAnyNumber = isOneOf(['number', 'phone', 'phone number', 'telephone number']);

/** Whether a word refers to a record of the last list, as in "the Ballymore one". */
export const isOfLastList = isOneOf(['one']);

/** Whether a new appointment begins at the end of the one before, as in "a call with Marta right after". */
export const isRightAfter = (text = ''): boolean =>
  /^(?:(?:right|straight|just) after(?: that| it| this)?|afterwards|after (?:the|that) \w+)$/i.test(text.trim());

/** Whether a word refers to the day of the last question or record. */
export const isSameDay = isOneOf(['that day', 'the same day', 'that morning', 'that afternoon', 'that evening']);

/** Whether a message is the last one again, as in "text Ana the same". */
export const isSameAgain = (text = ''): boolean => /^the same\b/i.test(text);

/** Whether a name means the main contact of a company or record. */
export const isMainContact = (name: unknown): boolean => /^(?:the )?main contact$/i.test(String(name));

/** Whether the user names a certain record, as in "the visit". */
export const isThe = isOneOf(['the']);

/** Whether a word means an appointment that the user has planned, as in "log my visit". */
export const isKnownOne = isOneOf(['my', 'our', 'the']);

/** Whether a word refers to a record that was there before, as in "that call report". */
export const isDemonstrative = isOneOf(['this', 'that']);

/** Whether the words mean the record on screen, unlike "that visit". */
export const isThatOne = isOneOf(['this', 'that', 'this one', 'that one']);

/** Whether the words refer to a record that was there before, as in "that visit". */
export const beginsWithThat = (text = ''): boolean => /^(?:this|that)\b/i.test(text);

/** Whether the words refer to something at their end, as in "log it" and "follow up on that". */
export const endsWithIt = (text = ''): boolean => /\b(?:it|that|this)$/i.test(text);

/** Whether a word means that the conversation was about a record before, as in "log the visit". */
export const isDefinite = isOneOf(['the', 'this', 'that']);

const withOne = (word: string) => [word, `the ${word}`, `${word} one`, `the ${word} one`];

const afterWords = ['one after', 'one after that', 'one after it', 'after that', 'after it', 'then'];
const nextWords = [...withOne('next'), ...afterWords];

/** Whether the words mean a time after the last record, unlike "the one after that". */
export const isAfterIt = isOneOf(['after that', 'after it']);

/** Whether a word means what comes after the last record in time. */
export const isAfter = isOneOf(afterWords);

/** Whether a word means the record after the selected one in the last list, as in "call the next one". */
export const isNextOne = isOneOf(nextWords);

/** Whether a word can also mean the next week or month, as in "and next" and "the one after". */
export const isNext = isOneOf(['next', 'one after', 'one after that', 'one after it']);

/** Whether a word refers to the rest of the last list, as in "the other one is done". */
export const isOfRest = isOneOf([...withOne('other'), 'another', 'another one', 'any other', ...nextWords]);

/** Whether a word such as "it" can't refer to a person. */
export const isNeuter = isOneOf(pronouns.neuter);

/** Whether a word such as "their" refers to the owner of the requested records, not to one of these. */
export const isPossessive = isOneOf([...personalWords, ...pronouns.plural]);

const contactVerbs = 'ask|call|chase|contact|email|invite|meet|message|phone|remind|ring|see|tell|text|thank|visit';
const contact = `(?:(?:${contactVerbs})(?: back)?|(?:speak|talk|write) to)`;
const contactThem = new RegExp(`^${contact} them\\b`, 'i');
const contactAboutIt = new RegExp(`^${contact}(?: \\p{Lu}\\S*)+(?: back)? about (?:it|this|that)$`, 'u');

/** Whether an errand such as "call them" is about people, unlike "ship them". */
export const contactsThem = (errand = ''): boolean => contactThem.test(errand);

/**
 * Whether an errand such as "ring Eimear about it" is also about a record in the chat. In "send Eimear the quote and ask
 * her about it", the word can mean anything.
 */
export const isAboutThing = (errand = ''): boolean =>
  contactAboutIt.test(`${errand.slice(0, 1).toLowerCase()}${errand.slice(1)}`);

// Single words that change what the rest of a sentence means

/** "And after that, who's next" */
export const isAfterWord = isOneOf(['after']);

/** "Who else works there" */
export const isElse = isOneOf(['else']);

/** "A follow-up task" */
export const isFollowing = isOneOf(['follow']);

/** "Make it Friday" */
export const isMake = isOneOf(['make']);

/** "And on the first", unlike "the first" */
export const isOnWord = isOneOf(['on']);

/** "Our last meeting" */
export const isOur = isOneOf(['our']);

/** "I've called him back" */
export const isReturn = isOneOf(['back']);

/** "And their deals" */
export const isTheir = isOneOf(['their']);

/** "How many hot leads do we have" */
export const isWe = isOneOf(['we']);

/** "Who's the first one with" */
export const isWith = isOneOf(['with']);

/** Whether a word can begin an errand as well as a search, as in "check the compressor". */
export const isErrandVerb = isOneOf(['check', 'fetch', 'get']);

/** Whether a text only changes an earlier request, as in "remind me at 3 instead". */
export const isOnlyAdverb = isOneOf(['instead', 'too', 'as well', 'again']);

const articles = ['the', 'my', 'our', 'his', 'her', 'their'];

/** Whether the subject of a task can leave out a word. */
export const isSmallWord = isOneOf([...articles, 'a', 'an', 'it', 'them', 'this', 'that']);

/** Whether a word links a task to its customer, as in "prepare the quote for Kerrigan". */
export const linksOwner = isOneOf(['for', 'to', 'with', 'at']);

/** Returns "plant manager" for "the plant manager". Names stay as they are. */
export const withoutArticle = (text: string): string =>
  text.replace(new RegExp(`^\\s*(?:${articles.join('|')})\\s+`, 'i'), '');

/** Whether the subject of a task means a call. */
export const isAboutCall = (subject: string): boolean => /\b(?:call|phone|ring)\b/i.test(subject);

// In the text of a new task, words for records in the chat would mean nothing later.

/** Puts a company in the place of "them", as in "ring them". */
export const namePerson = (text: string, company: string): string => text.replace(/\b(?:them|him|her)\b/i, company);

/** Puts a record in the place of "it", as in "follow up on it". */
export const nameFollowedUp = (text: string, name: string): string =>
  /^follow (?:up on (?:it|this|that)|(?:it|this|that) up)$/i.test(text) ? `Follow up: ${name}` : text;

/** Puts a record in the place of "it", as in "ring Eoin about it". */
export const nameTopic = (text: string, name: string): string =>
  text.replace(/\babout (?:it|this|that)$/i, () => `about ${name}`);

/** Puts a town in the place of "there", as in "book a hotel there". */
export const nameTown = (text: string, town: string): string => text.replace(/\b(?:there|here)$/i, () => `in ${town}`);

// Tasks have no field for a time, so it becomes a part of their subject.

/** Whether a time belongs to no day, as in "in the morning", unlike "tomorrow morning". */
export const isPartOfDay = (time: string): boolean => /^(?:in )?the (?:morning|afternoon|evening)$/i.test(time);

/** Whether a time depends on the present one, as in "in 2 hours". */
export const isDelay = (time: string): boolean => /^in /i.test(time);

/** Returns words for a part of the day that begins at an hour. In "the visit this morning", they belong to the visit. */
export const describePart = (words: string, hour: number): string =>
  /^this /i.test(words) ? words.trim() : `in the ${hour < 12 ? 'morning' : hour < 17 ? 'afternoon' : 'evening'}`;

/** Returns a time as it continues a sentence: "at 3", "by 3", "in the morning". `before` is the user's word before it. */
export function withPreposition(time: string, before = ''): string {
  if (isPartOfDay(time)) return `in ${time}`;
  return /^at /i.test(time) ? time : `${before.toLowerCase() === 'by' ? 'by' : 'at'} ${time}`;
}

/** Whether a text has something with a time of its own, as in "bring the drawings for the visit". */
export const mentionsEvent = (text: string): boolean =>
  /\b(?:for|about|before|after|to|at|from) (?:the|a|an|my|our|his|her|their|\S+['’]s)\b/i.test(text);

const hours = 'one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve|noon';
const clockTime = `(?:(?:half|quarter) (?:(?:past|to) )?)?(?:\\d{1,2}(?:[:.]\\d{2})?(?: ?[ap]m)?|${hours})(?: o['’]clock)?`;
const timeAtEnd = new RegExp(`\\bat ${clockTime}$`, 'i');

/** Returns the time at the end of a text, as in "book the train for Friday at eight". Empty if there's none. */
export const findTimeAtEnd = (text: string): string => timeAtEnd.exec(text)?.[0] ?? '';

/** Verbs for what people say in a meeting. "Ronan wasn't there" and "Ronan's boss was there" aren't about talking to him. */
const saidVerbs = new RegExp(
  `^(?:${[
    'wants?|wanted|needs?|needed|asks?|asked|says?|said|told|thinks|thought|likes?|liked|loves?|loved|prefers|preferred',
    'agrees|agreed|showed|gave|confirmed|promised|mentioned|complained|orders|ordered|signs|signed|would like|will',
    'takes|took|buys|bought|pays|paid|accepts|accepted|decides|decided|expects|expected|hopes|hoped|plans|planned',
    "(?:is|was|'s|isn't|wasn't|is not) (?:very |really |not |quite )?(?:happy|interested|fine|ok|okay|pleased|keen|worried|unhappy|ready|satisfied)",
  ].join('|')})\\b`,
  'i',
);

/** Whether the words after a name say what this person thinks or wants, as in "Helen wants a second oven". */
export const beginsWithOpinion = (text: string): boolean => saidVerbs.test(text);
