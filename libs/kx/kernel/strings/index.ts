import type { LocaleBundle } from '../l10n/localeBundle.ts';
import type { StringGroup } from '../l10n/stringGroup.ts';

const files = import.meta.glob<StringGroup>(['./*.ts', '!./index.ts'], { eager: true, import: 'strings' });

/** The framework's own English texts. Each file in this folder is a group and exports its `strings`. */
export const frameworkStrings: LocaleBundle<StringGroup> = {
  root: Object.fromEntries(
    Object.entries(files).map(([file, strings]) => [file.slice('./'.length, -'.ts'.length), strings]),
  ),
};
