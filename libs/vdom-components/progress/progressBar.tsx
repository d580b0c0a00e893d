import { classNames } from '../utils/classNames.ts';
import { ProgressFill } from './drawings.tsx';
import { type ProgressProps, useMeter } from './meter.ts';

interface ProgressBarProps extends ProgressProps {
  readonly id?: string | undefined;
  /** As a CSS length. */
  readonly width?: string | undefined;
  /** "top" is for a bar along the upper edge of its container. */
  readonly edge?: 'none' | 'top' | undefined;
}

/** Bar that fills from its start. */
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
