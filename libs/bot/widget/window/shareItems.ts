import { BYTE_MULTIPLIER, Constants } from '../../constants.ts';
import { FILE_TYPES } from '../../core/attachments.ts';
import type { MergedSettings, ShareMenuItem } from '../../sdk/settings.ts';
import type { BuiltInIcon } from '../dom/icons.ts';

/** An item of the share menu. Only items for files open a file picker. */
export interface ShareItem {
  readonly id: string;
  /** Translation key of the item's text. Not all languages have a translation. */
  readonly key: string;
  /** The host's text, used if there is no translation. */
  readonly label?: string | undefined;
  readonly icon: BuiltInIcon | { readonly custom: string };
  /** Undefined for items that don't share files. */
  readonly fileRules?: {
    /** Value of the file picker's `accept` attribute. */
    readonly accept: string;
    /** In bytes. */
    readonly maxSize: number;
  };
}

const maxSize = Constants.ATTACHMENT_MAX_SIZE;
const { ALL, AUDIO, FILE, IMAGE, VIDEO } = FILE_TYPES;

const builtIn: readonly ShareItem[] = [
  {
    id: 'share-visual',
    key: 'shareVisual',
    icon: 'shareMenuVisual',
    fileRules: { accept: `${IMAGE},${VIDEO}`, maxSize },
  },
  { id: 'share-audio', key: 'shareAudio', icon: 'shareMenuAudio', fileRules: { accept: AUDIO, maxSize } },
  { id: 'share-file', key: 'shareFile', icon: 'shareMenuFile', fileRules: { accept: FILE, maxSize } },
  { id: 'share-location', key: 'shareLocation', icon: 'shareMenuLocation' },
];

/**
 * Returns the picker's `accept` attribute for file types. Empty if the client knows none of them, so that the user can
 * pick any file.
 */
const acceptOf = (types: string) =>
  types.includes('*')
    ? ALL
    : types
        .split(' ')
        .filter((type) => type && ALL.includes(type))
        .map((type) => `.${type}`)
        .join(',');

function createHostItem({ type, label, icon, maxSize: kilobytes = 0 }: ShareMenuItem): ShareItem {
  const types = type.toLowerCase();
  const limit = kilobytes >= 1 ? Math.min(kilobytes * BYTE_MULTIPLIER, maxSize) : maxSize;
  const key = `share_${types.includes('*') ? 'all' : types.replaceAll(' ', '_')}`;
  return {
    id: key,
    key,
    label,
    icon: icon ? { custom: icon } : 'shareMenuFile',
    fileRules: { accept: acceptOf(types), maxSize: limit },
  };
}

/**
 * Returns the built-in items that the host has listed, followed by its own items. If it lists none at all, returns all
 * built-in items.
 */
export function shareItems(configuredItems: MergedSettings['shareMenuItems']): readonly ShareItem[] {
  const ids = new Set(
    configuredItems.filter((item) => typeof item === 'string').map((name) => `share-${name.toLowerCase()}`),
  );
  const builtInItems = builtIn.filter(({ id }) => configuredItems.length === 0 || ids.has(id));
  return [...builtInItems, ...configuredItems.filter((item) => typeof item !== 'string').map(createHostItem)];
}
