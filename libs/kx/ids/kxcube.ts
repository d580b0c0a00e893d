export { CubeAggregation } from '../cube/aggregation.ts';
export { Cube, type CubeDataValue, PivotType } from '../cube/cube.ts';
export { CubeAxis, type CubeLayoutEntry, type CubeLevel } from '../cube/cubeAxis.ts';
export { CubeCellSet, CubeDataGridDataSource } from '../cube/cubeGridDataSource.ts';
