/*
 * Chooses the icon that a card shows next to a value. Suggested actions come first, then display
 * types such as dates and flags, and finally tables that map the values of certain fields to
 * icons. An empty string means that there is no icon.
 */
import { say } from '../../i18n/cards.ts';
import type { IconName } from '../../icons/names.ts';
import type { LayoutField } from '../../layout/layoutField.ts';
import { iconMapping } from '../../vocabulary/iconMapping.ts';
import type { FieldSource } from '../fill/fieldSource.ts';
import { isEmpty } from '../record.ts';

type Icons = ReadonlyMap<string, IconName>;

/**
 * Keys have to be lowercase, because values are converted to lowercase before the lookup.
 */
const files: Icons = new Map<string, IconName>([
  ['audio', 'file_music'],
  ['document', 'file_doc'],
  ['file', 'attach_file'],
  ['link', 'file_web'],
  ['photo', 'library_image'],
  ['video', 'video_on'],
]);
const activities: Icons = new Map<string, IconName>([
  ['call', 'phone'],
  ['demo', 'view'],
  ['email', 'email'],
  ['meeting', 'people'],
  ['site_visit', 'building'],
]);

/** By object type or child collection, field, and lowercase value. */
const iconsByValue: Readonly<Record<string, Readonly<Record<string, Icons | undefined>> | undefined>> = {
  appointments: { ActivityTypeCode: activities },
  Attachment: { DatatypeCode: files, UploadedFileContentType: files },
  Attachments: { DatatypeCode: files, UploadedFileContentType: files },
  callReports: { ActivityTypeCode: activities },
};

/** Child collections whose values mean the same under every record. */
const sharedCollections: ReadonlySet<string | undefined> = new Set(['Note', 'Attachment', 'Attachments']);
/**
 * Matching is exact, so 'y' or 'Yes' gets no flag.
 */
const yesValues: ReadonlySet<unknown> = new Set(['Y', 'yes', 'true', true]);

/**
 * `raw` is the stored value and `shown` is what the card displays for it.
 */
interface ShownValue {
  readonly raw: unknown;
  readonly shown: unknown;
  readonly displayType: string;
}

/** Returns the icon for a value. Empty for most values. */
export function iconOf(
  { name }: Pick<LayoutField, 'name'>,
  { raw, shown, displayType }: ShownValue,
  { objectType, childName }: Pick<FieldSource, 'objectType' | 'childName'>,
): string {
  const { icons } = iconMapping;
  // The comparison uses the translated text, so it works in the user's language.
  if (objectType === 'recommendations' && shown === say('labels.RECOMMENDED_ACTION')) {
    return iconMapping.salesSuggestions;
  }
  // These display types decide alone: without a yes value there is no icon, and the tables below
  // aren't consulted.
  if (displayType === 'owner' || displayType === 'primary') return yesValues.has(raw) ? icons.flag : '';
  if (displayType === 'critical') return shown === say('labels.Critical') ? icons.critical : '';
  // The icon doesn't depend on the value, so an empty date has it too.
  if (displayType === 'date' || displayType === 'dateRelative') return icons.date;
  // A shared collection is looked up by its own name and others by the object type. `Note` has no
  // table, so its values get no icon instead of one that belongs to the object type.
  const group = childName && sharedCollections.has(childName) ? childName : objectType;
  const valueIcons = iconsByValue[group]?.[name];
  if (!valueIcons || isEmpty(raw)) return '';
  // The displayed text is in the user's language, but a code isn't.
  return valueIcons.get(String(shown).toLowerCase()) ?? valueIcons.get(String(raw).toLowerCase()) ?? '';
}
