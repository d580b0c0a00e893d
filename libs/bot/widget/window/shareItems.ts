import { BYTE_MULTIPLIER, Constants } from '../../constants.ts';
import { FILE_TYPES } from '../../core/attachments.ts';
import type { MergedSettings, ShareMenuItem } from '../../sdk/settings.ts';
import type { BuiltInIcon } from '../dom/icons.ts';

/** What the user can share. Only files have to be picked. */
export interface ShareItem {
  /** Identifies the item, and its text in languages that have one. */
  readonly key: string;
  /** The host's text for languages that have none. */
  readonly label?: string | undefined;
  readonly icon: BuiltInIcon | { readonly custom: string };
  /** Undefined for what is no file. */
  readonly files?: {
    /** The value of the picker's `accept`. */
    readonly accept: string;
    /** Bytes. */
    readonly maxSize: number;
  };
}

const maxSize = Constants.ATTACHMENT_MAX_SIZE;
const { ALL, AUDIO, FILE, IMAGE, VIDEO } = FILE_TYPES;

/** By the names that hosts call them. */
const builtIn: readonly (readonly [string, ShareItem])[] = [
  ['visual', { key: 'shareVisual', icon: 'shareMenuVisual', files: { accept: `${IMAGE},${VIDEO}`, maxSize } }],
  ['audio', { key: 'shareAudio', icon: 'shareMenuAudio', files: { accept: AUDIO, maxSize } }],
  ['file', { key: 'shareFile', icon: 'shareMenuFile', files: { accept: FILE, maxSize } }],
  ['location', { key: 'shareLocation', icon: 'shareMenuLocation' }],
];

/** Empty, which offers every file, when the client knows none of the types. */
const acceptOf = (types: string) =>
  types.includes('*')
    ? ALL
    : types
        .split(' ')
        .filter((type) => type && ALL.includes(type))
        .map((type) => `.${type}`)
        .join(',');

function fromHost({ type, label, icon, maxSize: kilobytes = 0 }: ShareMenuItem): ShareItem {
  const types = type.toLowerCase();
  const limit = kilobytes >= 1 ? Math.min(kilobytes * BYTE_MULTIPLIER, maxSize) : maxSize;
  return {
    key: `share_${types.includes('*') ? 'all' : types.replaceAll(' ', '_')}`,
    label,
    icon: icon ? { custom: icon } : 'shareMenuFile',
    files: { accept: acceptOf(types), maxSize: limit },
  };
}

/** Items of the host follow the client's own. Without any, the client offers all that it has. */
export function shareItems(wanted: MergedSettings['shareMenuItems']): readonly ShareItem[] {
  const names = new Set(wanted.filter((item) => typeof item === 'string').map((name) => name.toLowerCase()));
  const own = builtIn.filter(([name]) => wanted.length === 0 || names.has(name)).map(([, item]) => item);
  return [...own, ...wanted.filter((item) => typeof item !== 'string').map(fromHost)];
}
