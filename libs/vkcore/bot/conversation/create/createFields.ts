import { AppLayoutProviderHolder } from '../../../definition/appLayoutProviderHolder.ts';
import type { Row } from '../../../model/row.ts';
import { isObject } from '../../../runtime/isObject.ts';

export interface FieldMapping {
  /** Attribute of the new record. */
  readonly sourceKey: string;
  /** Attribute of the chosen record. */
  readonly targetKey: string;
}

/** A field of the edit form, with everything needed to ask for it in words. */
export interface CreateField {
  readonly name: string;
  readonly label: string;
  readonly type: string;
  readonly displayType: string;
  mandatory: boolean;
  /** True when the user is asked for the field even if it has a value. */
  readonly mandatoryInConversation: boolean;
  readonly isLov: boolean;
  hidden: boolean;
  /** Object type of the records from which the field takes its value. */
  readonly targetEntity: string | undefined;
  readonly fieldMapping: readonly FieldMapping[];
  hasSkipped?: boolean;
}

const isMapping = (value: unknown): value is FieldMapping =>
  isObject(value) && typeof value.sourceKey === 'string' && typeof value.targetKey === 'string';

function toField(item: unknown): CreateField[] {
  if (!isObject(item) || typeof item.name !== 'string') return [];
  const { name, label, type, rawDisplayType, displayType, mandatory, mandatoryInConversation, hidden } = item;
  const props = isObject(item.props) ? item.props : {};
  const textOr = (value: unknown, otherwise: string) => (typeof value === 'string' && value ? value : otherwise);
  const shownType = textOr(rawDisplayType, textOr(displayType, textOr(type, 'string')));
  return [
    {
      name,
      label: textOr(label, name),
      type: textOr(type, shownType),
      displayType: shownType,
      mandatory: mandatory === true,
      mandatoryInConversation: mandatoryInConversation === true,
      isLov: item.isLov === true || ['selectOne', 'selectTag', 'textSelect'].includes(shownType),
      hidden: hidden === true,
      targetEntity: typeof props.targetEntity === 'string' ? props.targetEntity : undefined,
      fieldMapping: Array.isArray(props.fieldMapping) ? props.fieldMapping.filter(isMapping) : [],
    },
  ];
}

const isNote = (child: string) => child === 'Note';

/** In a conversation, a note consists only of its text. */
const noteFields = (): CreateField[] => toField({ name: 'NoteTxt', type: 'string', label: 'Note', mandatory: true });

/** Returns the fields of the form in which the user would create this record or child item. */
export async function readCreateFields(row: Row, child: string, childIndex: number): Promise<CreateField[]> {
  if (isNote(child)) return noteFields();
  const provider = AppLayoutProviderHolder.getInstance();
  const resource = row._getResourceName();
  const layout = child
    ? await provider.getChildLayout(resource, child, 'Mobile.Edit', row, row.getChildRow(child, childIndex))
    : await provider.getLayout(resource, 'Mobile.Edit', row);
  const sections = Array.isArray(layout) ? layout.filter(isObject) : [];
  const ownSections = sections.filter((section) => child || !isObject(section.child));
  return ownSections.flatMap(({ items }) => (Array.isArray(items) ? items.flatMap(toField) : []));
}
