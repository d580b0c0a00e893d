/*
 * Draws progress as a ring. `useMeter` turns the progress props into a share for the ring and
 * attributes for the wrapper, and an undefined share marks the progress as indeterminate.
 */
import { classNames } from '../utils/classNames.ts';
import { ProgressRing, type RingSize } from './drawings.tsx';
import { type ProgressProps, useMeter } from './meter.ts';

interface ProgressCircleProps extends ProgressProps {
  readonly size?: RingSize | undefined;
}

/** Ring that fills from the top. */
export function ProgressCircle({ size = 'md', ...progress }: ProgressCircleProps) {
  const { share, attributes } = useMeter(progress);
  return (
    <div {...attributes} class={classNames(['kx-progress-circle', share === undefined && 'kx-progress-indeterminate'])}>
      <ProgressRing share={share} size={size} />
    </div>
  );
}
