import type { TaskLabelPlace, TaskLabelPosition } from '../ganttOptions.ts';

/** Position of a label, and the room that it has there. */
export interface LabelRoom {
  readonly place: TaskLabelPlace;
  readonly room: number;
}

/** Text doesn't fit into the diamond of a milestone. */
const besideMilestone: Partial<Record<TaskLabelPosition, TaskLabelPlace>> = {
  innerCenter: 'end',
  innerEnd: 'end',
  innerStart: 'start',
};

const validPositions: readonly unknown[] = [
  'start',
  'end',
  'innerStart',
  'innerCenter',
  'innerEnd',
  'progress',
  'progressStart',
  'oProgress',
  'max',
  'none',
] satisfies readonly TaskLabelPosition[];

const isValidPosition = (position: unknown): position is TaskLabelPosition => validPositions.includes(position);

/** Undefined if the application names no valid position, so that the default applies. */
export function getValidPositions(preference: unknown): readonly TaskLabelPosition[] | undefined {
  const positions = [preference].flat().filter(isValidPosition);
  return positions.length > 0 ? positions : undefined;
}

/**
 * Returns the first position with room for the whole text. If there's none, returns the roomiest position before "max",
 * or the last position if the list doesn't contain "max". `getRoom` returns undefined for positions that the task
 * doesn't have.
 */
export function chooseLabelPlace(
  preference: TaskLabelPosition | readonly TaskLabelPosition[] | undefined,
  isMilestone: boolean,
  width: number,
  getRoom: (place: TaskLabelPlace) => number | undefined,
): LabelRoom | undefined {
  const positions = typeof preference === 'string' ? [preference] : (preference ?? []);
  let [choice, roomiest]: (LabelRoom | undefined)[] = [];
  for (const position of positions) {
    if (position === 'none') return undefined;
    if (position === 'max') {
      if (roomiest) return roomiest;
      continue;
    }
    const place = (isMilestone && besideMilestone[position]) || position;
    const room = getRoom(place);
    if (room === undefined) continue;
    choice = { place, room };
    if (width <= room) return choice;
    if (room > (roomiest?.room ?? 0)) roomiest = choice;
  }
  return choice;
}
