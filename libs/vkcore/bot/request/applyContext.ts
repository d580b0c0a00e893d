import { MetadataProvider } from '../../definition/metadataProvider.ts';
import type { RelationshipDefinition } from '../../model/relationshipDefinition.ts';
import type { Row } from '../../model/row.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { getImpliedParams, meetsImplied } from '../language/params.ts';
import { fetchDetailByPrimaryKey } from './queries.ts';

const DEALS = 'opportunities';

const isManyToOne = ({ type }: RelationshipDefinition) => type?.toLowerCase() === 'm21';

/** A new visit isn't the one that the report in context is about. */
const isCopied = (resource: string) => resource !== 'callReports';

const typeOf = (row: Row) => row.getDefinition().getTypeDefinition();

/** Finds the attribute that contains the name of a referenced record, such as "TargetPartyName" for "TargetPartyId". */
export function getAssociatedNameField(type: TypeDefinition | undefined, attribute: string): string | undefined {
  const names = [
    attribute.replace(/Id$/, 'Name'),
    attribute.replace(/(Party)?Id$/, 'PartyName'),
    attribute.replace(/PartyId$/, 'Name'),
    attribute.replace(/Id$/, 'UniqueName'),
  ];
  return names.find((name) => name !== attribute && type?.getAttribute(name));
}

/** Returns how records refer to one of another type. Deals have a list of contacts, too, but refer to the main one. */
export const findReference = (type: TypeDefinition | undefined, other: string): RelationshipDefinition | undefined =>
  type?.getReferences().get(other) ?? type?.getRelationships().get(other);

/**
 * Copies the key of a referenced record, and its name if both types have one. Returns whether the name was copied.
 * Never changes the record's own key, to which other records refer.
 */
export function copyIdAndNameFields(source: Row, from: string, target: Row, to: string): boolean {
  const id = source.get(from);
  if (id === undefined || id === null || to === typeOf(target).primaryKey) return false;
  target.put(to, id);
  // If `from` is the record's own key, there is no such attribute, so the record's own name is used.
  const sourceName = getAssociatedNameField(typeOf(source), from);
  const targetName = getAssociatedNameField(typeOf(target), to);
  const name = sourceName ? source.get(sourceName) : source.getPrimaryDisplayAttributeName();
  if (!targetName || !name) return false;
  target.put(targetName, name);
  return true;
}

/**
 * Copies references that both types have. For example, a task for an opportunity also belongs to the opportunity's
 * account.
 */
export function applyCommonM21Relationships(row: Row, context: Row): void {
  const ownRelationships = typeOf(row).getRelationships();
  const isOfContact = typeOf(context).getResourceName() === 'contacts';
  for (const [resource, relation] of typeOf(context).getRelationships()) {
    const ownRelation = ownRelationships.get(resource);
    const isSkipped = isOfContact && (resource === 'opportunities' || resource === 'leads');
    if (!ownRelation || isSkipped || !isManyToOne(relation) || !isManyToOne(ownRelation)) continue;
    copyIdAndNameFields(context, relation.sourceKey, row, ownRelation.sourceKey);
  }
  // A visit about a deal, or a report on one, is with its main contact.
  const [contact, ownContact] = [context, row].map((each) => typeOf(each).getReferences().get('contacts'));
  const isMeeting = ['appointments', 'callReports'].includes(typeOf(row).getResourceName());
  const isVisit = isMeeting && typeOf(context).getResourceName() === DEALS;
  if (isVisit && contact && ownContact) copyIdAndNameFields(context, contact.sourceKey, row, ownContact.sourceKey);
}

export function copyCommonM21RelationshipValuesForSameType(row: Row, context: Row): void {
  for (const [resource, relation] of typeOf(context).getRelationships()) {
    if (isManyToOne(relation) && isCopied(resource))
      copyIdAndNameFields(context, relation.sourceKey, row, relation.sourceKey);
  }
}

/** Returns the type of the record in context: the given one, or that of the last answer. */
export const getContextResource = (contextResource?: string): string | undefined =>
  contextResource ?? BotContextManager.getInstance().getContext()?.response.resource;

/** Fills a new record with the values that it has in common with the record in context. */
export async function applyContext(resource: string, row: Row, contextResource?: string): Promise<Row> {
  const context = BotContextManager.getInstance().getContextRow(contextResource);
  const type = getContextResource(contextResource);
  if (!context || !type || type === 'resources') return row;
  const relation = findReference((await MetadataProvider.getInstance()).findType(resource), type);
  if (relation && isCopied(type)) copyIdAndNameFields(context, relation.targetKey, row, relation.sourceKey);
  if (type === resource) copyCommonM21RelationshipValuesForSameType(row, context);
  else applyCommonM21Relationships(row, context);
  return row;
}

/**
 * Removes a deal that a new record has taken over from another one, such as the last visit, if it's no longer open or
 * can't be read.
 */
export async function removeClosedDeal(row: Row): Promise<void> {
  const type = typeOf(row);
  const { sourceKey = '' } = findReference(type, DEALS) ?? {};
  const key = row.get(sourceKey);
  if (!key) return;
  const deal = (await fetchDetailByPrimaryKey(DEALS, key).catch(() => undefined))?.rows[0];
  if (deal && meetsImplied(deal, await getImpliedParams(DEALS, []))) return;
  const name = getAssociatedNameField(type, sourceKey);
  for (const attribute of [sourceKey, name]) if (attribute) row.put(attribute, null);
}
