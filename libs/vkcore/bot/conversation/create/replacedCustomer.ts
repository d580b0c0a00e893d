import { foldText } from 'platform';
import type { Row } from '../../../model/row.ts';
import { BotMultiRowContextHandler } from '../../context/multiRowContext.ts';
import type { IBotResponse } from '../../contract/botResponse.ts';
import { BotEntity } from '../../contract/vocabulary.ts';
import { constructBotEntities, textsOf } from '../../language/entities.ts';
import { capitalize, capitalizeName, escapePattern, hasWholeWords, hasWordStart } from '../../language/phrases.ts';
import { applyRecord, clearReferences } from '../../request/applyContext.ts';
import { findCustomer, findEmployeeByJob, findNamedEmployee, newActivityTypes } from '../../request/guess.ts';
import { textOf } from '../../request/rows.ts';
import { beginsWithNo, isQuestion } from '../../transform/selection.ts';
import { hasCustomer } from './ignoredValues.ts';
import { fillPhoneOfLead } from './newNames.ts';
import { addParticipants } from './participants.ts';
import { createFieldFinder } from './saidValues.ts';
import { replaceRejected, withoutCorrectionWords } from './textCorrections.ts';

/** Matches replies such as "no, Ana Popescu", "it's for Ana Popescu" or "Ana Popescu instead". */
const correctionPattern =
  /^(?:(?:oh|ah|and)[\s,]+)*(?:no|nah|nope|not|sorry|wait|actually|i meant?|it was|that was|it['’]?s|that['’]?s|(?:s?he|they)(?:['’](?:s|re)| is| are) (?:now |actually )?(?:at|with|from)|make (?:it|that)|change (?:it|that|\p{L}[\p{L}’'-]+(?: \p{L}[\p{L}’'-]+)?) to|with|for|(?:it|that) (?:should|must) be)\b|\b(?:instead|i meant?|not (?!needed|done|started|urgent|required|finished)\S+(?: \S+)?)[\s.!]*$/iu;

/** Matches replies that add somebody, such as "with Seamus as well" or "and bring Seamus". */
const additionPattern = /\b(?:as well|too|also|along)\b|^(?:and |also )*(?:bring|invite|include|add)\b/i;

/** Whether a reply adds somebody to a new meeting, instead of replacing its contact. */
export const addsPerson = (answer: IBotResponse): boolean =>
  additionPattern.test(answer.query.trim()) &&
  textsOf(constructBotEntities(answer, true), BotEntity.VK_RECORD_NAME).length > 0;

/** Finds Ana in "not Gerard, Ana" and "it's not Gerard but Ana". */
const contrastPattern =
  /\bnot (?:for |with )?(\p{L}[\p{L}’'-]+(?: \p{Lu}[\p{L}’'-]+)?)(?:[\s,]+(?:it['’]?s|but|for|with))*[\s,]+(\p{L}[\p{L}’'-]+(?: \p{L}[\p{L}’'-]+)?)[\s.!]*$/iu;

const correctedTypes = [...newActivityTypes, 'opportunities', 'leads', 'contacts'];

/** Replaces a name in a text, or its first or last part. Ignores accents and case. */
function replaceName(text: string, name: string, newName: string): string {
  const folded = foldText(text);
  if (folded.length !== text.length) return text;
  for (const part of [name, ...name.split(' ')]) {
    const start = ` ${folded} `.search(
      new RegExp(`(?<![\\p{L}\\p{N}])${escapePattern(foldText(part))}(?![\\p{L}\\p{N}])`, 'u'),
    );
    if (start > 0 && part.length > 2) return text.slice(0, start - 1) + newName + text.slice(start - 1 + part.length);
  }
  return text;
}

/** Finds Pádraig Egan in the dictated "not Fergal Pádraig Egan", if the record is about Fergal. */
function findContrast(row: Row, query: string): readonly string[] | undefined {
  const [, text = ''] = /^(?:no[\s,]+)*not (?:for |with )?([\p{L}’' -]+?)[\s.!]*$/iu.exec(query.trim()) ?? [];
  const words = text.split(' ');
  const start = words.findIndex((word) => !hasWordStart(textOf(row), word));
  return start > 0 && words.length - start > 1 ? [words.slice(start).join(' ')] : undefined;
}

/**
 * Replaces the customer of a new activity after a reply such as "no, Ana Popescu", also in its subject. Returns false
 * if the reply names nobody, or if several people have the name.
 */
export async function replaceCustomer(
  row: Row,
  answer: IBotResponse,
  hasField: (name: string) => boolean,
): Promise<boolean> {
  // The assistant service takes "Eoin, Ronan Kerrigan" for a single name.
  const foundNames = textsOf(constructBotEntities(answer, true), BotEntity.VK_RECORD_NAME).flatMap((each) =>
    each.split(/,\s*/),
  );
  // The service doesn't look for names in new values, as in "change it to Ciara".
  const [, newName] =
    /^(?:(?:no|sorry|actually|and|oh)[\s,]+)*(?:(?:make|change|switch|set) (?:it|that)(?: to)?|(?:change|switch) \p{L}[\p{L}’'-]+(?: \p{L}[\p{L}’'-]+)? to) (?:with |for )?(\p{L}[\p{L}’'-]+(?: \p{L}[\p{L}’'-]+){0,3})(?: instead)?[\s.!]*$/iu.exec(
      answer.query.trim(),
    ) ?? [];
  const [, rejected = '', contrast = ''] = contrastPattern.exec(answer.query.trim()) ?? [];
  const isContrast = rejected !== '' && hasWordStart(textOf(row), rejected) && !hasWordStart(textOf(row), contrast);
  const names = newName ? [newName] : isContrast ? [contrast] : (findContrast(row, answer.query) ?? foundNames);
  const [name] = names.filter((each) => !new RegExp(`\\bnot ${escapePattern(each)}`, 'i').test(answer.query));
  const resource = row._getResourceName();
  // After "remind me to call him", "Gerard Hanley" says who that is.
  const isMissing = !hasCustomer(row) && answer.query.trim().replace(/[.!]+$/, '') === name;
  const isCorrection =
    correctedTypes.includes(resource) &&
    (isMissing || correctionPattern.test(answer.query.trim())) &&
    !addsPerson(answer);
  const type = row.getDefinition().getTypeDefinition();
  const account = row.get(type.getReferences().get('accounts')?.sourceKey ?? '');
  // "No, Eoin" means the Eoin who works at the same company, even if there are others.
  const customer =
    name && isCorrection
      ? ((await findCustomer(name)) ??
        (account
          ? ((await findNamedEmployee(answer, account, [name])) ?? (await findEmployeeByJob(answer, account)))
          : undefined))
      : undefined;
  if (!customer || (resource === 'contacts' && customer._getResourceName() !== 'accounts')) return false;
  await putCustomer(row, customer, hasField, isMissing);
  return true;
}

/** Replaces the customer of a new record, also in its subject. `isMissing` says that it had none. */
async function putCustomer(
  row: Row,
  customer: Row,
  hasField: (name: string) => boolean,
  isMissing = false,
): Promise<void> {
  const [previousName] = clearReferences(row, ['contacts', 'accounts', 'opportunities', 'leads']);
  await applyRecord(row, customer, customer._getResourceName());
  const subjectField = (await createFieldFinder(row, hasField))('Subject');
  const subject = subjectField && row.get(subjectField);
  const customerName = String(customer.getPrimaryDisplayAttributeName());
  if (subjectField && typeof subject === 'string' && isMissing)
    row.put(subjectField, subject.replace(/\b(?:him|her|them)\b/i, customerName));
  if (subjectField && typeof subject === 'string' && previousName) {
    // "Call Michael at Youghal Mills" becomes "Call Liam Barry".
    const employee = new RegExp(
      `(?<=\\b(?:call|ring|phone|text|e-?mail|meet|see|visit|ask|tell|with|for) )\\S+ (?:at|in|from) (?=${escapePattern(previousName)}(?!\\p{L}))`,
      'iu',
    );
    const text = customer._getResourceName() === 'contacts' ? subject.replace(employee, '') : subject;
    row.put(subjectField, replaceName(text, previousName, customerName));
  }
  const descriptionField = (await createFieldFinder(row, hasField))('Description');
  const description = descriptionField && row.get(descriptionField);
  if (descriptionField && typeof description === 'string' && previousName)
    row.put(descriptionField, replaceName(description, previousName, customerName));
}

const otherListedPattern =
  /^(?:(?:no|nope|nah|oh|sorry|actually|wait|i meant?|it['’]?s|make (?:it|that)|for|with|not (?:him|her|them|that one))[\s,]+)*(?<words>the (?:other (?:one|person|contact|customer|company|man|woman|guy)|one (?:at|in|from|with|of) (?:the )?(?<place>\p{L}.*?)|(?<town>\p{L}+(?: \p{L}+)?) one))(?:[\s,.!]+(?:sorry|instead|please|actually))*[\s.!]*$/iu;

/**
 * Returns the customer whom "no, the other one" or "the one at Newcastle West" means after the user has chosen the
 * customer of a new record from a list. Undefined for other replies, and if several are possible.
 */
export function findOtherListed(row: Row, query: string): Row | undefined {
  const { words, place = '', town = place } = otherListedPattern.exec(query.trim())?.groups ?? {};
  const listed = BotMultiRowContextHandler.getInstance().getContext()?.response.getRows()?.rows ?? [];
  const type = listed[0]?._getResourceName() ?? '';
  const reference = row.getDefinition().getTypeDefinition().getReferences().get(type)?.sourceKey;
  if (!words || !reference || !['contacts', 'accounts'].includes(type)) return undefined;
  const isChosen = (each: Row) => String(each.getPrimaryKeyValue()) === String(row.get(reference));
  const others = listed.filter(
    (each) => !isChosen(each) && town.split(/\s+/).every((word) => !word || hasWordStart(textOf(each), word)),
  );
  return listed.some(isChosen) && others.length === 1 ? others[0] : undefined;
}

/** Replaces the customer of a new record by another one of the list. Returns false for other replies. */
export async function chooseOtherCustomer(
  row: Row,
  { query }: IBotResponse,
  hasField: (name: string) => boolean,
): Promise<boolean> {
  const other = findOtherListed(row, query);
  if (other) await putCustomer(row, other, hasField);
  return other !== undefined;
}

const phoneNumber = '(?<phone>\\+?\\d[\\d\\s()-]{5,}\\d)';
const namedContactPattern = new RegExp(
  `^(?:(?:and|the|my|our|main)\\s+)*contact(?: (?:there|person|name))*(?: is|['’]s|:)\\s+(?<name>\\p{L}[\\p{L}’'-]+(?: \\p{L}[\\p{L}’'-]+){0,3}?)(?:[\\s,]+(?:(?:and|on|his|her|mobile|phone|number|is)\\s+)*${phoneNumber})?[\\s.!]*$`,
  'iu',
);
const contactNumberPattern = new RegExp(
  `^(?:(?:and|oh|his|her|their|the|contact['’]?s?)\\s+)+(?:(?:mobile|phone|number)\\s+)+(?:is|:)\\s+${phoneNumber}[\\s.!]*$`,
  'iu',
);

/** Returns the name in "the contact there is Dan Crowley". */
export const findContactName = (query: string): string | undefined =>
  namedContactPattern.exec(query.trim())?.groups?.name;

/**
 * Fills in the contact of an unsaved record after "the contact there is Dan Crowley", or their phone number after "his
 * number is 087 555 0192". Only leads can have a contact who isn't in the CRM yet. Returns false for other replies.
 */
export async function nameContact(
  row: Row,
  answer: IBotResponse,
  hasField: (name: string) => boolean,
): Promise<boolean> {
  const query = answer.query.trim();
  const { name, phone } = (namedContactPattern.exec(query) ?? contactNumberPattern.exec(query))?.groups ?? {};
  const references = row.getDefinition().getTypeDefinition().getReferences();
  const [toAccount, toContact] = [references.get('accounts'), references.get('contacts')];
  const isLead = row._getResourceName() === 'leads';
  if (!toContact || !(name || (phone && isLead && !row.get(toContact.sourceKey)))) return false;
  const account = toAccount && row.get(toAccount.sourceKey);
  // "The contact is the maintenance manager"
  const person =
    name && account
      ? ((await findNamedEmployee(answer, account, [name])) ??
        (/^(?:the|their) /i.test(name) ? await findEmployeeByJob(answer, account) : undefined))
      : undefined;
  if (person) {
    await applyRecord(row, person, 'contacts');
    return true;
  }
  const field = (await createFieldFinder(row, hasField))('Contact');
  if (!isLead || !field) return false;
  const isOther = name !== undefined && row.get(field) !== capitalizeName(name);
  if (name) {
    row.put(toContact.sourceKey, null);
    row.put(field, capitalizeName(name));
  }
  // The number of the earlier contact isn't that of the new one.
  if (phone || isOther) await fillPhoneOfLead(row, phone);
  return true;
}

/** Matches the new subject in "make it order seals". Other words could be values that weren't understood. */
const newSubjectPattern =
  /^(?:(?:no|sorry|actually|wait)[\s,]+)*(?:make|change) (?:it|that)(?: to)? ((?:call|ring|phone|text|e-?mail|order|buy|send|check|get|pay|pick up|book|bring|write|fix|ask|collect|prepare|visit|meet|renew|chase|follow up) \p{L}.+?)[\s.!]*$/iu;

/**
 * Replaces a part of a new activity's subject after a reply such as "samples I mean, not brochures". Returns false if
 * the subject doesn't contain the rejected words.
 */
export async function replaceText(row: Row, query: string, hasField: (name: string) => boolean): Promise<boolean> {
  // "Actually email him instead" only changes the verb of "Call Gerard".
  const [, verb] =
    /^(?:(?:no|sorry|actually|wait)[\s,]+)+(call|ring|phone|text|e-?mail|visit|meet|see) (?:him|her|them)(?: instead)?[\s.!]*$/i.exec(
      query.trim(),
    ) ?? [];
  const changedField = verb && (await createFieldFinder(row, hasField))('Subject');
  const earlier = changedField && String(row.get(changedField) ?? '');
  if (verb && earlier && /^(?:call|ring|phone|text|e-?mail|visit|meet|see) /i.test(earlier)) {
    row.put(changedField, earlier.replace(/^\S+/, capitalize(verb)));
    return true;
  }
  // "Samples, not brochures", "make it an email instead of a call"
  const [, text = '', rejected = ''] =
    /^(.+?)[\s,]+(?:not|instead of|rather than) (?:(?:the|an?) )?([^,.!]+)[\s.!]*$/i.exec(query.trim()) ?? [];
  const newText = withoutCorrectionWords(text)
    .replace(/\b(?:no|sorry|actually|oh|and|i meant?|it['’]s|make (?:it|that)(?: an?)?)\b|[,.!]/gi, '')
    .trim();
  const subjectField = (await createFieldFinder(row, hasField))('Subject');
  const subject = subjectField && row.get(subjectField);
  if (
    newText &&
    subjectField &&
    typeof subject === 'string' &&
    hasWholeWords(subject.toLowerCase(), rejected.toLowerCase())
  ) {
    row.put(subjectField, capitalize(replaceRejected(subject, newText, rejected) ?? subject));
    return true;
  }
  const newSubject = newSubjectPattern.exec(query.trim())?.[1];
  const field = newSubject && (await createFieldFinder(row, hasField))('Subject');
  if (newSubject && field) {
    row.put(field, capitalize(newSubject));
    return true;
  }
  return false;
}

/**
 * Adds a reply such as "to Galway Oysters" to the subject of a new activity, and its customer. Returns false if the
 * reply doesn't continue the subject.
 */
export async function extendText(
  row: Row,
  answer: IBotResponse,
  hasField: (name: string) => boolean,
): Promise<boolean> {
  const reply = answer.query.trim().replace(/[\s.!]+$/, '');
  const [, name] =
    /^(?:and )?(?:the one )?(?:to|for|about|with|from|regarding) (?:the )?(?!(?:who|whom|what|which|when|where|how)\b|(?:him|her|them|it|me|us|that|this)$)(\p{L}[\p{L}\d’'& -]+)$/iu.exec(
      reply,
    ) ?? [];
  const subjectField = (await createFieldFinder(row, hasField))('Subject');
  const subject = subjectField && row.get(subjectField);
  if (!name || !subjectField || typeof subject !== 'string' || !newActivityTypes.includes(row._getResourceName()))
    return false;
  // "With Eoin as well"
  const participant = /\bwith\b/i.test(reply) ? name.replace(/\s+(?:as well|too|also)$/i, '') : name;
  if (participant !== name && row._getResourceName() === 'appointments') {
    const omissions = [{ entity: BotEntity.VK_RECORD_NAME, words: `invite ${participant}`, value: participant }];
    return (await addParticipants(row, omissions)).length === 0;
  }
  row.put(subjectField, `${subject} ${reply.replace(/^(?:and )?(?:the one )?/i, '')}`);
  const customer = hasCustomer(row) ? undefined : await findCustomer(name);
  if (customer) await applyRecord(row, customer, customer._getResourceName());
  return true;
}

/**
 * Uses a reply such as "cold room" or "it's for compressors" as the name of a new deal or lead. Returns false if it has
 * a name, or if the reply is no name.
 */
export async function nameSale(
  row: Row,
  { spokenQuery, query }: IBotResponse,
  hasField: (name: string) => boolean,
): Promise<boolean> {
  const field = (await createFieldFinder(row, hasField))('Name');
  const isSale = ['opportunities', 'leads'].includes(row._getResourceName());
  const [, name] =
    /^(?:(?:it['’]?s|they|want|need|for|about|called|named|call it|name it|an?|the|some)[\s,]+)*(\p{L}[\p{L}\d’'&-]*(?: [\p{L}\d’'&-]+){0,5})[\s.!]*$/iu.exec(
      withoutCorrectionWords(spokenQuery ?? query),
    ) ?? [];
  if (!isSale || !field || row.get(field) || !name || isQuestion(name) || beginsWithNo(name)) return false;
  // "Una Barry" asks for her.
  if (await findCustomer(name)) return false;
  row.put(field, capitalize(name));
  return true;
}
