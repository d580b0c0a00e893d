export { BindingTemplateUtils, type ItemContext } from '../binding/templateRenderers.ts';
