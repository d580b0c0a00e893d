import { Point } from '../geom/point.ts';

export const DROP_OFFSET_X_DATA_TYPE = 'text/_plxDropOffsetX';
export const DROP_OFFSET_Y_DATA_TYPE = 'text/_plxDropOffsetY';

/** Of the drag that began on this page. Until the drop, browsers don't let anybody read what a drag carries. */
let hovering: Point | undefined;

/** How far the corner of what is dragged lies from the pointer. */
export function writeDropOffset(transfer: DataTransfer, offset: Point | undefined): void {
  hovering = offset;
  if (!offset) return;
  transfer.setData(DROP_OFFSET_X_DATA_TYPE, `${offset.x}`);
  transfer.setData(DROP_OFFSET_Y_DATA_TYPE, `${offset.y}`);
}

export function readDropOffset(transfer: DataTransfer | null): Point {
  const read = (type: string) => Number.parseFloat(transfer?.getData(type) ?? '');
  const [x, y] = [read(DROP_OFFSET_X_DATA_TYPE), read(DROP_OFFSET_Y_DATA_TYPE)];
  return new Point(Number.isNaN(x) ? (hovering?.x ?? 0) : x, Number.isNaN(y) ? (hovering?.y ?? 0) : y);
}

export function forgetDropOffset(): void {
  hovering = undefined;
}
