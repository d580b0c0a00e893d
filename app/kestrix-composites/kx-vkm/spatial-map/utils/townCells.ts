import type { MapBounds, MapPoint } from '../types.ts';

/** Folder on the site with the towns of the world, in one file for each cell of 10 by 10 degrees. */
export const townFolder = '/towns';
const cellSize = 10;
const columnsOfWorld = 360 / cellSize;

export interface TownCell {
  readonly row: number;
  readonly column: number;
}

export const townCellOf = ({ latitude, longitude }: MapPoint): TownCell => ({
  row: Math.floor(latitude / cellSize),
  column: Math.floor(longitude / cellSize),
});

export const townFileOf = ({ row, column }: TownCell): string => `${row}_${column}.json`;

/** Returns the files of all cells in this area, which may include the date line. */
export function findTownFiles({ north, south, west, east }: MapBounds): readonly string[] {
  const [first, last] = [
    townCellOf({ latitude: south, longitude: west }),
    townCellOf({ latitude: north, longitude: east }),
  ];
  const files = new Set<string>();
  for (let row = first.row; row <= last.row; row += 1) {
    for (let column = first.column; column <= last.column; column += 1) {
      const wrappedColumn = column - columnsOfWorld * Math.floor(column / columnsOfWorld + 0.5);
      files.add(townFileOf({ row, column: wrappedColumn }));
    }
  }
  return [...files];
}
