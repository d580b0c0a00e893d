import type { ComponentChildren } from 'preact';
import { classNames } from '../utils/classNames.ts';
import './badge.css';

export const badgeVariants = [
  'neutral',
  'danger',
  'warning',
  'success',
  'info',
  'neutralSubtle',
  'dangerSubtle',
  'warningSubtle',
  'successSubtle',
  'infoSubtle',
] as const;

interface Props {
  readonly variant?: (typeof badgeVariants)[number] | undefined;
  readonly size?: 'md' | 'sm' | undefined;
  /** "end": it is flush with the end of whatever it stands in. */
  readonly placement?: 'none' | 'end' | undefined;
  readonly children?: ComponentChildren;
}

/** Says in a word or a number how something stands. */
export function Badge({ variant = 'neutral', size = 'md', placement = 'none', children }: Props) {
  const names = ['kx-badge', size === 'sm' && 'kx-badge-sm', placement === 'end' && 'kx-badge-end'];
  return <span class={classNames([...names, `kx-badge-${variant}`])}>{children}</span>;
}
