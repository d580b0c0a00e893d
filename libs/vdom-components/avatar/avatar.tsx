import type { ComponentChildren } from 'preact';
import { classNames } from '../utils/classNames.ts';
import { cssUrl } from './cssUrl.ts';
import './avatar.css';

export const avatarBackgrounds = [
  'neutral',
  'orange',
  'green',
  'teal',
  'blue',
  'slate',
  'pink',
  'purple',
  'lilac',
  'gray',
] as const;

export const avatarSizes = ['2xs', 'xs', 'sm', 'md', 'lg', 'xl', '2xl'] as const;

interface AvatarProps {
  /** URL of an image. Ignored if there is an icon. */
  readonly src?: string | null | undefined;
  /** Shown instead of an icon. */
  readonly initials?: string | null | undefined;
  readonly background?: (typeof avatarBackgrounds)[number] | undefined;
  readonly size?: (typeof avatarSizes)[number] | undefined;
  readonly shape?: 'square' | 'circle' | undefined;
  readonly accessibleLabel?: string | undefined;
  /** An icon. */
  readonly children?: ComponentChildren;
}

/** Represents a person or thing by an image, initials or an icon. The default is the silhouette of a person. */
export function Avatar({
  src,
  initials,
  background = 'neutral',
  size = 'md',
  shape = 'square',
  accessibleLabel,
  children,
}: AvatarProps) {
  const classes = [
    'kx-avatar-frame',
    `kx-c-avatar-bg-${background}`,
    `kx-c-avatar-${size}`,
    shape === 'circle' && 'kx-avatar-circle',
  ];
  return (
    <div class={classNames(classes)} {...(accessibleLabel && { role: 'img', 'aria-label': accessibleLabel })}>
      {src && !children ? (
        <div class="kx-avatar kx-avatar-image" style={{ backgroundImage: cssUrl(src) }} />
      ) : (
        <div class={`kx-avatar ${initials ? 'kx-avatar-initials' : 'kx-avatar-icon'}`} aria-hidden="true">
          {initials || children}
        </div>
      )}
    </div>
  );
}
