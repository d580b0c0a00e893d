import { classNames } from '../utils/classNames.ts';
import { ProgressFill } from './drawings.tsx';
import { type ProgressProps, useMeter } from './meter.ts';

interface ProgressBarProps extends ProgressProps {
  readonly id?: string | undefined;
  /** A CSS length. */
  readonly width?: string | undefined;
  /** "top": it lies on the upper edge of whatever it belongs to. */
  readonly edge?: 'none' | 'top' | undefined;
}

/** A line that fills from its start. */
export function ProgressBar({ id, width, edge = 'none', ...progress }: ProgressBarProps) {
  const { share, attributes } = useMeter(progress);
  const classes = [
    'kx-progress-bar',
    edge === 'top' && 'kx-progress-bar-flush',
    share === undefined && 'kx-progress-indeterminate',
  ];
  return (
    <div {...attributes} id={id} class={classNames(classes)} style={{ inlineSize: width ?? '' }}>
      <ProgressFill share={share} />
    </div>
  );
}
