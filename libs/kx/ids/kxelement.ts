export {
  defaultsIn,
  type ElementDeclaration,
  type ElementOf,
  element,
  type PropertiesOf,
} from '../elements/element.ts';
export * from '../elements/property.ts';
