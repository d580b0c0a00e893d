import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { orElse } from '../../log/attempts.ts';
import type { RelationshipDefinition } from '../../model/relationshipDefinition.ts';
import type { Row } from '../../model/row.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { fetchDetailRow } from './queries.ts';

const isManyToOne = ({ type }: RelationshipDefinition) => type?.toLowerCase() === 'm21';

const typeOf = (row: Row) => row.getDefinition().getTypeDefinition();

/** Finds the attribute that contains the name of a referenced record, such as "TargetPartyName" for "TargetPartyId". */
export function getAssociatedNameField(type: TypeDefinition | undefined, attribute: string): string | undefined {
  const names = [
    attribute.replace(/Id$/, 'Name'),
    attribute.replace(/(Party)?Id$/, 'PartyName'),
    attribute.replace(/PartyId$/, 'Name'),
  ];
  return names.find((name) => name !== attribute && type?.getAttribute(name));
}

/** Copies the key of a referenced record, and its name if both types have one. Returns whether the name was copied. */
export function copyIdAndNameFields(source: Row, from: string, target: Row, to: string): boolean {
  const id = source.get(from);
  const type = typeOf(target);
  // The server sets the others, such as the record's own key, or the deal into which a lead is converted.
  const canBeSet = to !== type.primaryKey && type.getAttribute(to)?.updatable === true;
  if (id === undefined || id === null || !canBeSet) return false;
  target.put(to, id);
  // If `from` is the record's own key, there is no such attribute, so the record's own name is used.
  const sourceName = getAssociatedNameField(typeOf(source), from);
  const targetName = getAssociatedNameField(type, to);
  const name = sourceName ? source.get(sourceName) : source.getPrimaryDisplayAttributeName();
  if (!targetName || !name) return false;
  target.put(targetName, name);
  return true;
}

/** Removes a record's references to these types. Returns the names of the records to which it referred. */
export function clearReferences(row: Row, resources: readonly string[]): readonly string[] {
  const type = typeOf(row);
  return resources.flatMap((resource) => {
    const key = type.getReferences().get(resource)?.sourceKey;
    if (!key || !row.get(key)) return [];
    const nameField = getAssociatedNameField(type, key);
    const name = nameField && row.get(nameField);
    for (const field of [nameField, key]) if (field) row.put(field, null);
    return name ? [String(name)] : [];
  });
}

/**
 * Copies references that both types have. For example, a task for an opportunity also belongs to the opportunity's
 * account.
 */
export function applyCommonM21Relationships(row: Row, context: Row): void {
  // A deal has several contacts, but also refers to the main one.
  const ownReferences = typeOf(row).getReferences();
  const isOfContact = typeOf(context).getResourceName() === 'contacts';
  for (const [resource, relation] of typeOf(context).getRelationships()) {
    const ownRelation = ownReferences.get(resource);
    const isSkipped = isOfContact && (resource === 'opportunities' || resource === 'leads');
    if (!ownRelation || isSkipped || !isManyToOne(relation)) continue;
    copyIdAndNameFields(context, relation.sourceKey, row, ownRelation.sourceKey);
  }
}

export function copyCommonM21RelationshipValuesForSameType(row: Row, context: Row): void {
  for (const relation of typeOf(context).getRelationships().values()) {
    if (isManyToOne(relation)) copyIdAndNameFields(context, relation.sourceKey, row, relation.sourceKey);
  }
}

/**
 * Fetches the whole record if it comes from a list that contains only the keys of referenced records, not their names.
 * Without the names, the question before saving wouldn't show these references.
 */
async function withNames(context: Row): Promise<Row> {
  const type = typeOf(context);
  const lacksName = [...type.getReferences().values()].some(({ sourceKey }) => {
    const name = getAssociatedNameField(type, sourceKey);
    return name && context.get(sourceKey) && !context.get(name);
  });
  if (!lacksName) return context;
  return orElse('Failed to fetch the record that a new one belongs to: ', context, async () => {
    const [wholeRecord] = (await fetchDetailRow(context.currentValues, type.getResourceName())).rows;
    return wholeRecord ?? context;
  });
}

/** Fills a new record with the values that it has in common with `knownRecord`, whose type is `type`. */
export async function applyRecord(
  row: Row,
  knownRecord: Row,
  type: string,
  resource = row._getResourceName(),
): Promise<void> {
  const context = await withNames(knownRecord);
  const rowType = (await MetadataProvider.getInstance()).findType(resource);
  const relation = rowType?.getReferences().get(type) ?? rowType?.getRelationships().get(type);
  // After "who is Gerard Hanley", he isn't the main contact of a new account, because he works elsewhere.
  const ownerKey = typeOf(context).getReferences().get(resource)?.sourceKey;
  const isOwned = rowType?.getRelationships().get(type)?.type === '12m' && ownerKey && context.get(ownerKey);
  // An appointment's report is the one about itself, not about the visit before it.
  const isOtherReport = type === 'callReports' && resource === 'appointments';
  if (relation && !isOwned && !isOtherReport) copyIdAndNameFields(context, relation.targetKey, row, relation.sourceKey);
  if (type === resource) copyCommonM21RelationshipValuesForSameType(row, context);
  else applyCommonM21Relationships(row, context);
}

/** Fills a new record with the values that it has in common with the record in context. */
export async function applyContext(resource: string, row: Row, contextResource?: string): Promise<Row> {
  const contexts = BotContextManager.getInstance();
  const knownRecord = contexts.getContextRow(contextResource);
  const type = contextResource ?? contexts.getContext()?.response.resource;
  if (!knownRecord || !type || type === 'resources') return row;
  await applyRecord(row, knownRecord, type, resource);
  return row;
}
