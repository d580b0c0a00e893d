export { AttachmentDescrip } from '../offline/descriptors/attachmentDescrip.ts';
export { DocumentDescrip } from '../offline/descriptors/documentDescrip.ts';
export { LOVDescrip } from '../offline/descriptors/lovDescrip.ts';
export { ManyToManyRelDescrip } from '../offline/descriptors/manyToManyRelDescrip.ts';
export { ObjectDescrip } from '../offline/descriptors/objectDescrip.ts';
export { RecordDescrip } from '../offline/descriptors/recordDescrip.ts';
export { UrlDescrip } from '../offline/descriptors/urlDescrip.ts';
export { PersistenceManager } from '../offline/persistenceManager.ts';
