import type { MapPoint } from '../types.ts';

/** Folder on the site with the towns of the world, in one file for each cell of 10 by 10 degrees. */
export const townFolder = '/towns';
const cellSize = 10;

export interface TownCell {
  readonly row: number;
  readonly column: number;
}

export const townCellOf = ({ latitude, longitude }: MapPoint): TownCell => ({
  row: Math.floor(latitude / cellSize),
  column: Math.floor(longitude / cellSize),
});

export const townFileOf = ({ row, column }: TownCell): string => `${row}_${column}.json`;
