export {
  type JsonDiagramData,
  JsonDiagramDataSource,
  type JsonDiagramNode,
  type JsonDiagramOptions,
} from '../diagram/jsonDiagramDataSource.ts';
