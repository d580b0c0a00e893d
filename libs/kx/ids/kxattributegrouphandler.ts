export { ColorAttributeGroupHandler, ShapeAttributeGroupHandler } from '../plx/base/attributeGroupHandler.ts';
