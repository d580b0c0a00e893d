export { type JsonNodeInput, JsonTreeDataSource } from '../providers/older/jsonTreeDataSource.ts';
