import { foldText } from 'platform';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { isObject } from '../../runtime/isObject.ts';
import { toInstant } from '../../util/dates.ts';
import { BotQueryParam, type BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotEntities, FullMatch } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { matchesOf, textsOf, valuesOf } from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import {
  implied,
  isDefinite,
  isFollowing,
  isNeuter,
  isPersonal,
  isPlural,
  isPossessive,
  nameTopic,
  withoutArticle,
} from '../language/pronouns.ts';
import { resolveAttribute } from '../transform/attributes.ts';
import { canBeDay, readSelection } from '../transform/selection.ts';
import { applyContext, copyIdAndNameFields, findReference, getAssociatedNameField } from './applyContext.ts';
import { companyOf, customerTypes, findPeopleNamed, findVisited, getShownCustomer, isOf } from './currentCustomer.ts';
import { createGuest } from './guests.ts';
import { fetchNumbered, findListed } from './listedRecords.ts';
import { getTown } from './pickInTown.ts';
import { MAX_COMPARED, search, searchName } from './queries.ts';
import {
  findCreation,
  findOfTypes,
  findPeople,
  getSelectedRow,
  getTopic,
  getTopicCompany,
  rememberMentioned,
} from './references.ts';
import { fetchRelated } from './related.ts';

/**
 * Types that make no sense without a customer. They belong to the one on screen, even if the user doesn't say so. Leads
 * are usually about companies that the CRM doesn't know.
 */
const typesOfCustomers = ['contacts', 'opportunities', 'callReports'];

/** Companies that say which of several records with the same name is meant. */
interface Companies {
  /** The one that the user names together with the record. */
  readonly named?: unknown;
  /** Whether the person must work there, as in "Seamus from Kerrigan". */
  readonly isEmployer?: boolean | undefined;
  /** The present one of the record that changes. */
  readonly present?: unknown;
}

interface SearchScope extends Companies {
  /** Where the person or customer is. */
  readonly town?: string | undefined;
}

async function toConditions(
  resource: string,
  values: Readonly<Record<string, unknown>>,
): Promise<readonly BotQueryParam[]> {
  const map = await loadEntityMap();
  const conditions = Object.entries(values).map(async ([word, value]) => {
    const attribute = value ? await resolveAttribute(word, resource, map) : undefined;
    return attribute ? [new BotQueryParam(attribute, 'contains', value)] : [];
  });
  return (await Promise.all(conditions)).flat();
}

/**
 * Searches for records by name, if possible those of a company. In "visit Mallow Creamery with Helen", people can also
 * work elsewhere, but in "the compressor deal at Mallow Creamery", the deal can't belong to others. Without a company,
 * "Aoife" and "the plant manager" are those whom the conversation is about.
 */
export async function searchOf(
  resource: string,
  words: string,
  { named, isEmployer, present, town }: SearchScope,
): Promise<CollectionOfRows> {
  const isPerson = resource === 'contacts';
  const isInChat = isPerson && !named && !present && town === undefined;
  const listed = isInChat ? await findListed({ recordName: words, resource, recordTypes: [] }) : [];
  const people = listed.length > 0 || !isInChat ? listed : await findPeopleNamed(words);
  if (people.length > 0) return Object.assign(new CollectionOfRows(), { rows: people });
  const company = isInChat ? await getTopicCompany() : (named ?? present);
  const jobTitle = isPerson && withoutArticle(words) !== words ? withoutArticle(words) : undefined;
  const params = await toConditions(resource, { Account: company, JobTitle: jobTitle });
  if (jobTitle) return company ? search({ resource, params }) : new CollectionOfRows();
  // There may be many people with the same name in other towns.
  const limit = town === undefined ? undefined : MAX_COMPARED;
  const found = await searchName({ resource, words, params, limit });
  const isAnswer = params.length === 0 || found.rows.length > 0 || (named && (!isPerson || isEmployer));
  return isAnswer ? found : searchName({ resource, words, limit });
}

export async function findNamed(
  { value, resources = [] }: FullMatch,
  companies: Companies = {},
): Promise<readonly Row[]> {
  const customers = resources.filter((type) => type === 'accounts' || type === 'contacts');
  // Names of opportunities and leads often contain that of the customer.
  const types = customers.length > 0 ? customers : resources.filter((type) => customerTypes.includes(type));
  const pages = await Promise.all(
    types.map((resource) => searchOf(resource, String(value), companies).catch(() => undefined)),
  );
  return pages.flatMap((page) => page?.rows ?? []);
}

export const isCompany = ({ resources = [] }: FullMatch): boolean => resources.includes('accounts');

/** Returns the company if the records are a company and some of its people. */
export function findEmployer(rows: readonly Row[]): Row | undefined {
  const [company, other] = rows.filter((row) => row._getResourceName() === 'accounts');
  const people = rows.filter((row) => row !== company);
  const areItsPeople = people.every(
    (row) => row._getResourceName() === 'contacts' && isOf(row, company?.getPrimaryDisplayAttributeName()),
  );
  return company && !other && areItsPeople ? company : undefined;
}

/**
 * Finds a customer or person in the user's own text, as in "a task to call Gerard Hanley". Several don't count, unless
 * one of them works at the company that the user has named, too, or at the record's present one.
 */
async function findMentioned(request: BotQueryRequest, presentCompany?: unknown): Promise<Row | undefined> {
  const unlinkedNames: string[] = [];
  // A person says more than their company.
  for (const name of request.mentionedNames.toSorted(
    (one, other) => Number(isCompany(one)) - Number(isCompany(other)),
  )) {
    const company = request.mentionedNames.find((each) => each !== name && isCompany(each));
    const scope = { named: company?.value, isEmployer: company?.isEmployer, present: presentCompany };
    const rows = await findNamed(name, scope);
    const [row, other] = rows;
    const isUnclear = other && !company && rows.every((each) => each._getResourceName() === 'contacts');
    const [known, otherKnown] = isUnclear ? await findPeopleNamed(String(name.value)) : [];
    const found = known && !otherKnown ? known : other ? findEmployer(rows) : row;
    if (found) return found;
    if (other) unlinkedNames.push(String(name.value));
  }
  request.unlinkedNames = unlinkedNames;
  return undefined;
}

/**
 * Replaces a number in the user's own text or in a new value by the name of that record in the last list, as in "remind
 * me to call the first one". Returns the record. A day, such as "the fifth", isn't a number.
 */
export async function useNumbered(request: BotQueryRequest, values: BotEntities): Promise<Row | undefined> {
  const [ordinal] = matchesOf(values, BotEntity.ORDINAL_ENTITY);
  const [row] = ordinal && !canBeDay(values) ? await fetchNumbered(request, readSelection(values).index) : [];
  if (!ordinal || !row) return undefined;
  request.text = request.text?.replace(ordinal.originalString.trim(), () => row.getPrimaryDisplayAttributeName());
  nameNewOwner(request, row, ordinal);
  return row;
}

function nameNewOwner(request: BotQueryRequest, row: Row, words: FullMatch): void {
  request.newOwner = row;
  // "Remind me to call Aoife about the second one" is also for her.
  request.mentionedNames = [
    ...request.mentionedNames,
    { ...words, value: row.getPrimaryDisplayAttributeName(), resources: [row._getResourceName()] },
  ];
}

/** Finds the customer or person in a correction such as "for the second one" or "for her". */
export async function findNewOwner(correction: BotQueryRequest): Promise<void> {
  if (await useNumbered(correction, correction.values)) return;
  const [pronoun] = matchesOf(correction.values, BotEntity.VK_PRONOUNS);
  const words = pronoun?.originalString.trim();
  const people = isPersonal(words) ? (await findPeople())?.rows : undefined;
  const [row, other] = people ?? (isPlural(words) ? [await getTopic(words)] : []);
  if (pronoun && row && !other) nameNewOwner(correction, row, pronoun);
}

const isAppointment = (row: Row | undefined): row is Row => row?._getResourceName() === 'appointments';

/**
 * Whether a new report is about an appointment. Some users write it the day before, as in "log it". `isMeant` is true if
 * the user refers to the appointment itself: "my visit to them" has taken place.
 */
function isReported(appointment: Row, { values }: BotQueryRequest, isMeant: boolean): boolean {
  const start = toInstant(appointment.get('ActivityStartDate'));
  const [days] = valuesOf(values, BotEntity.DATE_ENTITY, BotEntity.DURATION_ENTITY);
  const isOtherDay = isObject(days) && !(start >= Number(days.startDate) && start <= Number(days.endDate));
  if (isOtherDay || valuesOf(values, BotEntity.TIME_ENTITY).length > 0) return false;
  return start < (isMeant ? new Date().setHours(48, 0, 0, 0) : Date.now());
}

/** Returns the selected appointment if "log it" or "log the visit" can mean a report on it. */
function findReportedAppointment(request: BotQueryRequest): Row | undefined {
  const { resource, values, userSelection } = request;
  const row = resource === 'callReports' ? getSelectedRow() : undefined;
  const isMeant = userSelection?.yes_no === 'YES' || textsOf(values, BotEntity.STOPWORDS_ENTITY).some(isDefinite);
  return isAppointment(row) && !row.get('CallReportId') && isReported(row, request, isMeant) ? row : undefined;
}

/** Returns the record to which a new one belongs. */
export async function findOwner(request: BotQueryRequest): Promise<Row | undefined> {
  const { parent, mentionedNames, resource = '', text, pronoun } = request;
  const isOtherVisit =
    resource === 'callReports' && isAppointment(parent) && !isReported(parent, request, !isPossessive(pronoun));
  if (parent && !isOtherVisit) return parent;
  // After a call to Lucia, "log it, she'll pass it on to Ronan" is still about her.
  // "A visit about the service plan" is still for the customer on screen.
  const isTyped = resource === 'appointments' && valuesOf(request.values, BotEntity.LIST_VALUE_ENTITY).length > 0;
  const namesCustomer = mentionedNames.some(({ resources = [] }) =>
    resources.some((type) => type === 'accounts' || type === 'contacts'),
  );
  if (mentionedNames.length > 0 && !request.reportedAction && (namesCustomer || !isTyped || !getShownCustomer()))
    return findMentioned(request);
  // "I'm at Bandon Mills" > "what's next" > "log the visit"
  const place = resource === 'callReports' && !request.reportedAction ? findVisited() : undefined;
  if (place) return place;
  const appointment = findReportedAppointment(request);
  if (appointment) return appointment;
  // "Book a meeting tomorrow at 3" is with the customer on screen, but "book a dentist appointment" isn't.
  // A "follow-up task" follows what was before, unlike "remind me to order ice".
  const isFollowUp = textsOf(request.values, BotEntity.STOPWORDS_ENTITY).some(isFollowing);
  // "New lead, freezer doors" is for them, too, but "new lead, Harbour Fish" names another company.
  const isOfCustomer =
    typesOfCustomers.includes(resource) ||
    (resource === 'leads' && !/\p{Lu}/u.test(text ?? '')) ||
    (resource === 'appointments' && !text) ||
    isTyped ||
    isFollowUp;
  const shown = parent ?? (isOfCustomer ? getShownCustomer() : undefined);
  // "In Dublin" is with somebody else than the last customer in Mallow.
  const town = getTown(request);
  if (town !== undefined && foldText(String(shown?.get('City'))) !== foldText(town)) return undefined;
  if (!shown || customerTypes.includes(shown._getResourceName())) return shown;
  const [person] = (await fetchRelated('contacts', shown)).rows;
  return person ?? (await fetchRelated('accounts', shown)).rows[0];
}

/** Links a record to another one, but not to the others to which that belongs. */
function link(row: Row, other: Row): void {
  const type = row.getDefinition().getTypeDefinition();
  const relation = findReference(type, other._getResourceName());
  if (relation) copyIdAndNameFields(other, relation.targetKey, row, relation.sourceKey);
}

/**
 * Finds the records that a new one is for in addition to its owner, as in "a meeting with Helen at Mallow Creamery
 * about this lead". Returns the user's words if it isn't clear which ones they are.
 */
export async function findOthers(request: BotQueryRequest): Promise<readonly string[]> {
  const { parent, parentRecordName, otherParents, pronounTypes, pronoun = request.textPronoun } = request;
  const unclearWords: string[] = [];
  const others = [...request.others];
  const add = (rows: readonly Row[], words: string) => {
    const [found, other] = rows;
    if (!found || other) unclearWords.push(words);
    else if (!others.some((row) => row.getUniqueKey() === found.getUniqueKey())) others.push(found);
  };
  for (const name of otherParents) {
    if (parent && isOf(parent, name.value)) continue;
    const isOfCompany = isCompany(name);
    const named = isOfCompany ? { ...name, resources: ['accounts'] } : name;
    // In "a meeting with Ciara and Tomasz", both work at the same company, if it has a Tomasz.
    add(await findNamed(named, { present: isOfCompany ? undefined : parent?.get('AccountName') }), name.originalString);
  }
  // The user may have been asked which meeting "that meeting" is.
  const isFound = parent !== undefined && pronounTypes.includes(parent._getResourceName());
  if (pronoun && pronounTypes.length > 0 && !isFound) add(findOfTypes(pronounTypes)?.rows ?? [], pronoun);
  // "Log a call with Aoife about it"
  else if (parentRecordName && isNeuter(request.pronoun))
    add([(await getTopic(request.pronoun)) ?? []].flat(), implied.it);
  // "Send it to him" is about the deal of this person.
  const thing = request.mentionsThing ? await getTopic(implied.it) : undefined;
  // "It" isn't a company, which could be another one than that of the person.
  const isThing = thing !== undefined && thing._getResourceName() !== 'accounts';
  request.others = isThing ? [...others, thing] : others;
  // Tasks can't be linked to appointments, so "ring Eoin about it" would mean nothing on Monday. The subject of a report can be
  // a whole sentence.
  const isSentence = isThing && thing._getResourceName() === 'callReports' && findCreation(thing)?.text !== undefined;
  if (isThing && !isSentence && !customerTypes.includes(thing._getResourceName()))
    request.text = request.text && nameTopic(request.text, thing.getPrimaryDisplayAttributeName());
  return unclearWords;
}

/**
 * Links a new record to the others for which it is, and to somebody in its text, as in "call Ciara about this deal".
 */
export async function linkOthers(row: Row, request: BotQueryRequest): Promise<void> {
  for (const other of request.others) {
    const isGuest = [other, request.parent].every((each) => each?._getResourceName() === 'contacts');
    const guest = isGuest ? await createGuest(row, other) : undefined;
    if (guest) row.insertChildRow(guest.collection, { ...row.createNewChildRow(guest.collection), ...guest.values });
    else link(row, other);
  }
  const company = row.get('AccountName');
  const isOfPerson = request.parent?._getResourceName() === 'contacts';
  if (!request.parent || isOfPerson || !company || request.mentionedNames.length === 0) return;
  const person = await findMentioned(request, company);
  if (person?._getResourceName() === 'contacts' && isOf(person, company)) link(row, person);
}

/** Returns the attributes that link a record to customers and people: for each, the key and the name. */
function getReferences(row: Row): readonly (readonly string[])[] {
  const type = row.getDefinition().getTypeDefinition();
  return customerTypes.flatMap((resource) => {
    const { sourceKey = type.getPrimaryKey() } = type.getReferences().get(resource) ?? {};
    return sourceKey !== type.getPrimaryKey()
      ? [[sourceKey, getAssociatedNameField(type, sourceKey) ?? sourceKey]]
      : [];
  });
}

/** Returns the name of the company on screen if a new record could belong to a customer, but doesn't. */
export function suggestCustomer(row: Row): string | undefined {
  const keys = getReferences(row).flatMap(([key]) => key ?? []);
  const customer = keys.length > 0 && keys.every((key) => !row.get(key)) ? getShownCustomer() : undefined;
  const company = customer && companyOf(customer);
  return company ? String(company) : undefined;
}

/** Links a new record to the customer or person whose name is in the user's answer, unless it already has one. */
export async function linkMentioned(row: Row, request: BotQueryRequest): Promise<void> {
  if (getReferences(row).some(([key = '']) => row.get(key))) return;
  const entityName = BotEntity.VK_RECORD_NAME;
  const matches = matchesOf(request.values, entityName);
  // If the service doesn't understand the answer, it only says which names are in it.
  const names = textsOf(request.values, entityName).map((value) => {
    const beginOffset = request.utterance.indexOf(value);
    const position = { beginOffset, endOffset: beginOffset + value.length };
    return { ...position, entityName, value, originalString: value, resources: ['contacts', 'accounts'] };
  });
  request.mentionedNames = [...request.mentionedNames, ...(matches.length > 0 ? matches : names)];
  await changeOwner(row, request, undefined);
}

/** Types whose records don't move to another company with their main contact. */
const typesWithMainContact: readonly string[] = ['accounts', 'opportunities'];

/**
 * Changes the customer or person of a record, as in "make it for Gerard Hanley" or "change the account to Mallow
 * Creamery". `field` is the attribute that the user has named. Returns false if the user says no known name.
 */
export async function changeOwner(row: Row, request: BotQueryRequest, field: string | undefined): Promise<boolean> {
  const references = getReferences(row);
  if (references.length === 0 || (field && !references.some((names) => names.includes(field)))) return false;
  const owner = request.newOwner ?? (await findMentioned(request, row.get('AccountName')));
  // A new record for one of several people no longer belongs to the one from before.
  if (!owner && !(row.isNewRow() && request.unlinkedNames.length > 0)) return false;
  const type = owner?._getResourceName() ?? '';
  if (type === row._getResourceName()) return false;
  // Companies don't belong to people, but "change the main contact to Hugh" is possible.
  if (row._getResourceName() === 'accounts' && !field) return false;
  const company = row.get('AccountName');
  const isSameCompany =
    owner && company && (isOf(owner, company) || owner.getPrimaryDisplayAttributeName() === company);
  // A task for an opportunity stays with it when it moves to another person of the same company. "Link it to Mallow
  // Creamery" only changes the account, and the main contact of a company or deal can work elsewhere.
  const isMainContact = !row.isNewRow() && type === 'contacts' && typesWithMainContact.includes(row._getResourceName());
  if (owner && (isSameCompany || isMainContact || (field && type === 'accounts'))) {
    // After "link it to Mallow Creamery", "his number" is still that of the contact.
    if (type !== 'accounts') rememberMentioned(owner, request);
    link(row, owner);
    return true;
  }
  for (const name of references.flat()) row.put(name, row.isNewRow() ? undefined : null);
  if (!owner) return true;
  rememberMentioned(owner, request);
  await applyContext(row._getResourceName(), row, owner._getResourceName());
  return true;
}
