import './progress.css';

interface Drawing {
  /** From 0 to 1. Undefined if the progress is unknown. */
  readonly share: number | undefined;
}

/** Completed part of a progress bar. */
export function ProgressFill({ share }: Drawing) {
  return <div class="kx-progress-bar-value" style={{ inlineSize: share === undefined ? '' : `${share * 100}%` }} />;
}

const sizes = { sm: { width: 24, stroke: 3 }, md: { width: 44, stroke: 5 }, lg: { width: 64, stroke: 5 } } as const;

export type RingSize = keyof typeof sizes;

/** Ring that fills from the top. Without a share, it shows an arc, which the style sheet rotates. */
export function ProgressRing({ share = 0.25, size }: Drawing & { readonly size: RingSize }) {
  const { width, stroke } = sizes[size];
  const circle = { cx: width / 2, cy: width / 2, r: (width - stroke) / 2, 'stroke-width': stroke, pathLength: 100 };
  return (
    <svg viewBox={`0 0 ${width} ${width}`} width={width} height={width} aria-hidden="true">
      <circle {...circle} class="kx-progress-circle-track" />
      <circle {...circle} class="kx-progress-circle-value" stroke-dasharray={`${share * 100} 100`} />
    </svg>
  );
}
