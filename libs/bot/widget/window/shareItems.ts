import { BYTE_MULTIPLIER, Constants } from '../../constants.ts';
import { FILE_TYPES } from '../../core/attachments.ts';
import type { MergedSettings, ShareMenuItem } from '../../sdk/settings.ts';
import type { BuiltInIcon } from '../dom/icons.ts';

/** What the user can share. Only files have to be picked. */
export interface ShareItem {
  readonly id: string;
  /** Under which languages may have a text for it. */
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

const builtIn: readonly ShareItem[] = [
  { id: 'share-visual', key: 'shareVisual', icon: 'shareMenuVisual', files: { accept: `${IMAGE},${VIDEO}`, maxSize } },
  { id: 'share-audio', key: 'shareAudio', icon: 'shareMenuAudio', files: { accept: AUDIO, maxSize } },
  { id: 'share-file', key: 'shareFile', icon: 'shareMenuFile', files: { accept: FILE, maxSize } },
  { id: 'share-location', key: 'shareLocation', icon: 'shareMenuLocation' },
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
  const key = `share_${types.includes('*') ? 'all' : types.replaceAll(' ', '_')}`;
  return {
    id: key,
    key,
    label,
    icon: icon ? { custom: icon } : 'shareMenuFile',
    files: { accept: acceptOf(types), maxSize: limit },
  };
}

/** Items of the host follow the client's own. Without any, the client offers all that it has. */
export function shareItems(wanted: MergedSettings['shareMenuItems']): readonly ShareItem[] {
  const ids = new Set(wanted.filter((item) => typeof item === 'string').map((name) => `share-${name.toLowerCase()}`));
  const own = builtIn.filter(({ id }) => wanted.length === 0 || ids.has(id));
  return [...own, ...wanted.filter((item) => typeof item !== 'string').map(fromHost)];
}
