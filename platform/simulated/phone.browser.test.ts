// The phone behaves in a browser as it does in Node.
import './phone.test.ts';
