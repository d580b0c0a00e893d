import type { Period } from './day.ts';

export type CalendarView = 'day' | 'month' | 'year';

export type CalendarCommand =
  | { readonly kind: 'move'; readonly offset: number; readonly period: Period }
  /** Moves to the first or last day, month or year of the view. */
  | { readonly kind: 'edge'; readonly isEnd: boolean }
  | { readonly kind: 'select' | 'today' | 'close' | 'none' };

interface KeyPress {
  readonly key: string;
  readonly code?: string;
  readonly altKey?: boolean;
  readonly ctrlKey?: boolean;
}

export interface KeySettings {
  readonly isRtl: boolean;
  /** Number of months in a normal step. A big step, with both Ctrl and Alt, has `bigStep` months. */
  readonly step: number;
  readonly bigStep: number;
}

const periods = { day: 'D', month: 'M', year: 'Y' } as const satisfies Readonly<Record<CalendarView, Period>>;

/** Number of days, months or years that the up and down arrow keys move by. */
const lineSteps = { day: 7, month: 3, year: 3 } as const;

function pageCommand(view: CalendarView, sign: number, press: KeyPress, settings: KeySettings): CalendarCommand {
  if (press.altKey && press.ctrlKey && view !== 'year') {
    return { kind: 'move', offset: sign * settings.bigStep, period: 'M' };
  }
  if (press.altKey) return { kind: 'move', offset: sign, period: 'Y' };
  return view === 'year' ? { kind: 'none' } : { kind: 'move', offset: sign * settings.step, period: 'M' };
}

function sideCommand(view: CalendarView, sign: number, press: KeyPress, settings: KeySettings): CalendarCommand {
  if (view !== 'day' || !press.altKey) return { kind: 'move', offset: sign, period: periods[view] };
  return { kind: 'move', offset: sign * (press.ctrlKey ? settings.bigStep : settings.step), period: 'M' };
}

/** Returns the command for a key. Undefined if the calendar doesn't handle the key. */
export function commandOf(view: CalendarView, press: KeyPress, settings: KeySettings): CalendarCommand | undefined {
  const forward = settings.isRtl ? -1 : 1;
  switch (press.key) {
    case 'Enter':
    case ' ':
      return { kind: 'select' };
    case 'Escape':
      return { kind: 'close' };
    case 'PageUp':
      return pageCommand(view, -1, press, settings);
    case 'PageDown':
      return pageCommand(view, 1, press, settings);
    case 'Home':
    case 'End':
      return { kind: 'edge', isEnd: press.key === 'End' };
    case 'ArrowLeft':
      return sideCommand(view, -forward, press, settings);
    case 'ArrowRight':
      return sideCommand(view, forward, press, settings);
    case 'ArrowUp':
      return { kind: 'move', offset: -lineSteps[view], period: periods[view] };
    case 'ArrowDown':
      return { kind: 'move', offset: lineSteps[view], period: periods[view] };
  }
  // With Ctrl and Alt pressed, some keyboards report another letter, so the physical key counts too.
  const isT = press.code === 'KeyT' || press.key.toLowerCase() === 't';
  return isT && press.ctrlKey && press.altKey ? { kind: 'today' } : undefined;
}
