import type { TaskLabelPlace, TaskLabelPosition } from '../options.ts';

/** Where a label stands, and how much room it has there. */
export interface LabelRoom {
  readonly place: TaskLabelPlace;
  readonly room: number;
}

/** Nothing can be written into the diamond of a milestone. */
const besideMilestone: Partial<Record<TaskLabelPosition, TaskLabelPlace>> = {
  innerCenter: 'end',
  innerEnd: 'end',
  innerStart: 'start',
};

/**
 * The first place where the whole text has room, else the last one that there is. The room is undefined for places that the task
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
