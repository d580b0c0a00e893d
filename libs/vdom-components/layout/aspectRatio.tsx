import type { ComponentChildren } from 'preact';
import { dimensionInterpolations, mergeInterpolations, propsOf } from '../interpolations/index.ts';
import './layout.css';

/** Ratios of common screens, photos and films. Others can be used too. */
export const ratios = [
  '9/16',
  '1/1',
  '6/5',
  '5/4',
  '4/3',
  '11/8',
  '1.43/1',
  '3/2',
  '14/9',
  '16/10',
  '1.6180/1',
  '5/3',
  '16/9',
  '1.85/1',
  '1.9/1',
  '2/1',
  '2.2/1',
  '64/21',
  '2.4/1',
  '2.414/1',
  '2.76/1',
  '32/9',
  '18/5',
  '4/1',
] as const;

const { width, minWidth, maxWidth } = dimensionInterpolations;
const interpolate = mergeInterpolations([width, minWidth, maxWidth]);

type Props = Parameters<typeof interpolate>[0] & {
  readonly ratio?: string | undefined;
  readonly children?: ComponentChildren;
};

/** Calculates its height from its width and the ratio. */
export function AspectRatio({ ratio = '1/1', children, ...props }: Props) {
  const { class: name, style } = propsOf('kx-aspect-ratio', interpolate(props));
  return (
    <div class={name} style={{ ...style, '--kx-c-PRIVATE-DO-NOT-USE-aspect-ratio': ratio }}>
      {children}
    </div>
  );
}
