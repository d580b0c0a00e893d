export { ConveyorBelt, type ConveyorBeltOptions } from '../conveyorbelt/conveyorBelt.ts';
