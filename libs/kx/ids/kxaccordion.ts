export { Accordion, type AccordionOptions } from '../controls/collapsible/accordion.ts';
