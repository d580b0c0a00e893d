const employerWords = ['his', 'her', 'their'].flatMap((word) => [`${word} account`, `${word} company`]);

/** After a person, these words mean the company. "Call them" and "when did I last see them" are about the person. */
const companyWords = [
  ...['they', 'their', 'theirs', 'there', 'here'],
  ...['the', 'this', 'that', 'his', 'her', 'their'].flatMap((word) => [`${word} customer`, `${word} client`]),
  ...employerWords,
];

/** Words for a person, a company or both. In "when did we last speak", the others are the customer. */
const customerWords = ['them', 'we'];

/** English only, like the assistant. "This" and "that" can mean anything. */
const pronouns = {
  feminine: ['she', 'her', 'hers'],
  masculine: ['he', 'him', 'his'],
  plural: [...companyWords, ...customerWords],
  neuter: ['it', 'its'],
} as const;

const contactWords = ['the contact', 'the person'];

const personalWords = [...pronouns.feminine, ...pronouns.masculine, ...contactWords];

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

/** Whether a word repeats the last question, as in "and the third one" and "what about the third one". */
export const isContinuation = isOneOf(['and', 'about']);

/** Whether a question can only be about people or companies. */
export const isAboutPeople = isOneOf(['who']);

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

/** Whether a word refers to a record that was there before, as in "that call report". */
export const isDemonstrative = isOneOf(['this', 'that']);

/** Whether a word means that the conversation was about a record before, as in "log the visit". */
export const isDefinite = isOneOf(['the', 'this', 'that']);

const withOne = (word: string) => [word, `the ${word}`, `${word} one`, `the ${word} one`];

const afterWords = ['one after', 'one after that', 'one after it', 'after that', 'after it', 'then'];
const nextWords = [...withOne('next'), ...afterWords];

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
