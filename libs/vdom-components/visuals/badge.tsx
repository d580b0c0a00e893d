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
  /** "end" is for a badge that touches the end of its container. */
  readonly placement?: 'none' | 'end' | undefined;
  readonly children?: ComponentChildren;
}

/** Shows a status as a word or a number. */
export function Badge({ variant = 'neutral', size = 'md', placement = 'none', children }: Props) {
  const classes = ['kx-badge', size === 'sm' && 'kx-badge-sm', placement === 'end' && 'kx-badge-end'];
  return <span class={classNames([...classes, `kx-badge-${variant}`])}>{children}</span>;
}
