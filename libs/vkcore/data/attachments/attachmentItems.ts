/*
 * Leads from a type's name to the content of one of its attachments. The shape of a type gives the
 * name of the child collection, that name and a key give the item in a record, and the item's
 * links give the URL. Missing names and shapes come back as null, but an item without a usable
 * link throws.
 */
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { Row } from '../../model/row.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import type { RecordValues } from '../../util/values.ts';
import { findItem, isWebAddress } from '../remote/writes/recordLinks.ts';

/** The record that a file is attached to, or only its values. */
export type AttachedTo = Row | RecordValues;

/** Returns the name of the child collection that contains a type's attachments. */
export function getChildAttachmentName({ typeDefinition }: ShapedTypeDefinition): string | null {
  // The detail shape is just a fallback: its children count when the type itself names no
  // attachment collection.
  const detail = [...typeDefinition.shapeTypes.values()].find(({ viewType }) => viewType === 'detail');
  return typeDefinition.getAttachmentTypeName() ?? findChildName(detail, 'Attachment');
}

export function getChildNoteName(shape: ShapedTypeDefinition): string | null {
  return findChildName(shape, 'Note');
}

/**
 * Takes the first child in the shape's order, and case matters: "DealNote" contains "Note", but
 * "Keynote" doesn't.
 */
const findChildName = (shape: ShapedTypeDefinition | undefined, part: string) =>
  [...(shape?.children.keys() ?? [])].find((name) => name.includes(part)) ?? null;

/**
 * Has to stand above the two constants built with it, because they call it while the module loads.
 */
const findByObjectName =
  (findName: (shape: ShapedTypeDefinition) => string | null) =>
  async (resource: string): Promise<string | null> => {
    const shape = (await MetadataProvider.getInstance()).findShape(resource, 'detail');
    return shape ? findName(shape) : null;
  };

export const getChildAttachmentNameByObjectName = findByObjectName(getChildAttachmentName);
export const getChildNoteNameByObjectName = findByObjectName(getChildNoteName);

/** Finds an attachment's item by its key. Screens pass the key as text. */
export async function findAttachmentItem(
  resource: string,
  record: AttachedTo,
  childName: string,
  documentId: string | number,
): Promise<RecordValues | undefined> {
  const type = (await MetadataProvider.getInstance()).findType(resource);
  return findItem(record instanceof Row ? record.currentValues : record, childName, type, documentId);
}

interface ItemLink {
  readonly rel?: unknown;
  readonly href?: unknown;
}

/** Returns the URL of an attachment's content on the server. */
export function getContentUrl(item: RecordValues): string {
  const { links } = (item['@context'] ?? item) as { readonly links?: readonly ItemLink[] };
  if (!links?.length) throw notFound('Cannot find attachment links!');
  const self = links.find(({ rel }) => rel === 'self');
  if (!self) throw notFound('Cannot find self links!');
  // A self link with another kind of address, such as a file URL, ends in the error below.
  if (isWebAddress(self.href)) return `${self.href}/enclosure/FileContents`;
  throw notFound('Cannot find self url in self link!');
}

const notFound = (message: string) => new VKCoreError(VKCoreErrorCode.ATTACHMENT_LINKS_NOT_FOUND, message);
