/*
 * Walks a value and a JSON Schema side by side and collects an issue, with the path of its field,
 * for each mismatch. checkNode applies the keywords that concern any kind of value, then hands
 * strings, numbers, arrays and records to a branch of their own, and arrays and records lead back
 * to it for their members. One list of issues is shared by the whole recursion, and the root
 * schema travels along so that a reference can be resolved at any depth. What is wrong with the
 * document becomes an issue, while a schema that can't be applied throws.
 */
import { isObject, ownMember } from '../../../values/json';
import { child, type Issue, index } from '../issue';
import builtInSchema from '../song-package.v1.schema.json';

/** A JSON Schema node, built of the keywords below and nothing else. */
export type SchemaNode = boolean | SchemaRules;

/**
 * The index signature lets a schema with further keywords pass the type check, so the refusal of
 * those is left to checkNode at run time.
 */
interface SchemaRules {
  readonly $ref?: string;
  readonly type?: string | readonly string[];
  readonly const?: unknown;
  readonly enum?: readonly unknown[];
  readonly pattern?: string;
  readonly minLength?: number;
  readonly minimum?: number;
  readonly maximum?: number;
  readonly exclusiveMinimum?: number;
  readonly exclusiveMaximum?: number;
  readonly required?: readonly string[];
  readonly properties?: Readonly<Record<string, SchemaNode>>;
  readonly additionalProperties?: SchemaNode;
  readonly propertyNames?: { readonly pattern?: string };
  readonly not?: SchemaRules;
  readonly items?: SchemaNode;
  readonly minItems?: number;
  readonly maxItems?: number;
  readonly [keyword: string]: unknown;
}

export const SCHEMA: SchemaNode = builtInSchema;

/**
 * Checks a document against a schema and answers what it finds, in the order of the document. A keyword that it
 * doesn't apply throws: a rule must never pass here while another reader of the schema enforces it.
 */
export function validateSchema(doc: unknown, schema: SchemaNode = SCHEMA): Issue[] {
  const issues: Issue[] = [];
  // The schema goes in twice, as the node to check and as the root that references are resolved
  // from. The empty path stands for the document itself.
  checkNode(doc, schema, schema, '', issues);
  return issues;
}

/**
 * Annotations such as title and default stand here beside the keywords that are applied: they are
 * accepted and have no effect. A name added without code to apply it would be ignored in silence
 * instead of throwing.
 */
const KEYWORDS: ReadonlySet<string> = new Set([
  '$schema',
  '$id',
  '$ref',
  '$defs',
  'title',
  'description',
  'default',
  'type',
  'const',
  'enum',
  'pattern',
  'minLength',
  'minimum',
  'maximum',
  'exclusiveMinimum',
  'exclusiveMaximum',
  'required',
  'properties',
  'additionalProperties',
  'propertyNames',
  'not',
  'items',
  'minItems',
  'maxItems',
]);

/**
 * A mismatch of type, const or enum ends the check of the node, so a value of the wrong type gives
 * one issue and not a trail of others. The checks of ranges, sizes and members add up instead.
 */
function checkNode(value: unknown, node: SchemaNode, root: SchemaNode, path: string, issues: Issue[]): void {
  const report = (message: string) => issues.push({ field: path, message });
  if (node === true) return;
  if (node === false) {
    report('no value is permitted here');
    return;
  }
  // Runs before any rule of the node, so an unsupported keyword throws whether or not the value
  // would have passed. Nodes that the document never leads to aren't looked at.
  for (const keyword of Object.keys(node)) {
    if (!KEYWORDS.has(keyword)) {
      throw new Error(`song-package schema: unsupported keyword "${keyword}" at ${path || '<root>'}`);
    }
  }
  // The target replaces this node: keywords beside the reference are checked for support but not
  // applied. A cycle of references has to pass through a member or an item, or the recursion
  // wouldn't end.
  if (node.$ref !== undefined) {
    checkNode(value, resolveRef(node.$ref, root), root, path, issues);
    return;
  }

  const types = typeof node.type === 'string' ? [node.type] : node.type;
  if (types && !types.some((type) => isType(value, type))) {
    report(`expected ${types.join(' | ')}`);
    return;
  }
  // A const of null is a rule like any other, since only undefined means that the keyword is
  // absent.
  if (node.const !== undefined && !isSameJson(value, node.const)) {
    report(`must equal ${JSON.stringify(node.const)}`);
    return;
  }
  if (node.enum && !node.enum.some((member) => isSameJson(value, member))) {
    report(`must be one of ${node.enum.map((member) => JSON.stringify(member)).join(', ')}`);
    return;
  }

  if (typeof value === 'string') checkText(value, node, report);
  else if (typeof value === 'number') checkNumber(value, node, report);
  else if (Array.isArray(value)) {
    checkSize(value, node, report);
    const { items = true } = node;
    for (const [position, item] of value.entries()) checkNode(item, items, root, index(path, position), issues);
  } else if (isObject(value)) checkRecord(value, node, root, path, issues);
}

type Report = (message: string) => void;

function checkText(text: string, { pattern, minLength }: SchemaRules, report: Report): void {
  // The pattern may match anywhere in the text unless it brings its own ^ and $.
  if (pattern !== undefined && !new RegExp(pattern).test(text)) report(`must match ${pattern}`);
  if (minLength !== undefined && text.length < minLength) report(`shorter than ${minLength}`);
}

/**
 * The bounds are tested independently. With minimum 0 and exclusiveMinimum 0, a value of -1 gives
 * two issues and 0 gives only the second.
 */
function checkNumber(value: number, node: SchemaRules, report: Report): void {
  const { minimum, maximum, exclusiveMinimum, exclusiveMaximum } = node;
  if (minimum !== undefined && value < minimum) report(`below minimum ${minimum}`);
  if (maximum !== undefined && value > maximum) report(`above maximum ${maximum}`);
  if (exclusiveMinimum !== undefined && value <= exclusiveMinimum) report(`must exceed ${exclusiveMinimum}`);
  if (exclusiveMaximum !== undefined && value >= exclusiveMaximum) report(`must be below ${exclusiveMaximum}`);
}

function checkSize({ length }: readonly unknown[], { minItems, maxItems }: SchemaRules, report: Report): void {
  if (minItems !== undefined && length < minItems) report(`fewer than ${minItems} items`);
  if (maxItems !== undefined && length > maxItems) report(`more than ${maxItems} items`);
}

function checkRecord(
  record: Record<string, unknown>,
  node: SchemaRules,
  root: SchemaNode,
  path: string,
  issues: Issue[],
): void {
  for (const key of node.required ?? []) {
    // Asks for the key and not its value: a key that holds null is present, while an inherited
    // name such as toString isn't.
    if (!Object.hasOwn(record, key)) issues.push({ field: child(path, key), message: 'required' });
  }

  const { properties = {}, additionalProperties = true } = node;
  const keyPattern = node.propertyNames?.pattern;
  for (const [key, value] of Object.entries(record)) {
    const field = child(path, key);
    const declared = ownMember(properties, key);
    // A property declared as false is still declared, so it goes to checkNode, which refuses the
    // value. Only undeclared keys fall to additionalProperties.
    if (declared !== undefined) checkNode(value, declared, root, field, issues);
    else if (additionalProperties === false) issues.push({ field, message: 'not a known field' });
    else checkNode(value, additionalProperties, root, field, issues);
    // Declared keys are tested too, in addition to whatever the check of the value reported.
    if (keyPattern !== undefined && !new RegExp(keyPattern).test(key)) {
      issues.push({ field, message: `key must match ${keyPattern}` });
    }
  }

  if (node.not) {
    // The clause gets a list of its own, because its issues mean that the record is acceptable and
    // must not reach the caller. An empty list means that the refused shape matched.
    const misses: Issue[] = [];
    checkNode(record, node.not, root, path, misses);
    if (misses.length === 0) issues.push(...excludedShape(node.not, path));
  }
}

function isType(value: unknown, name: string): boolean {
  switch (name) {
    case 'object':
      return isObject(value);
    case 'array':
      return Array.isArray(value);
    case 'number':
      // Refuses NaN and the infinities, whose typeof is also "number".
      return Number.isFinite(value);
    case 'integer':
      return Number.isInteger(value);
    case 'string':
    case 'boolean':
      return typeof value === name;
    case 'null':
      return value === null;
    default:
      throw new Error(`song-package schema: unknown type "${name}"`);
  }
}

function isSameJson(value: unknown, expected: unknown): boolean {
  // A scalar needs no text, and a document nested too deeply for one must still be refused.
  if (typeof expected !== 'object' || expected === null) return value === expected;
  return JSON.stringify(value) === JSON.stringify(expected);
}

/** Says what a matched `not` clause refuses, at the deepest record it describes. */
function excludedShape(not: SchemaRules, path: string): Issue[] {
  // Takes the first required key whose own node requires something, and descends there. If the
  // clause requires a, and a requires b with c set to false, the issue lands on b inside a and
  // names c as its companion.
  const { required = [], properties = {} } = not;
  for (const key of required) {
    const inner = properties[key];
    if (typeof inner === 'object' && inner.required?.length) return excludedShape(inner, child(path, key));
  }
  if (required.length === 0) return [{ field: path, message: 'must not match the excluded shape' }];
  // A property set to false matches only while it is absent, so these are the keys whose absence
  // is part of the refused shape.
  const companions = Object.keys(properties).filter((key) => properties[key] === false);
  const message =
    companions.length > 0
      ? `only together with ${companions.map((key) => child(path, key)).join(', ')}`
      : 'must be absent';
  return required.map((key) => ({ field: child(path, key), message }));
}

/** The node a local reference names, by JSON Pointer. */
function resolveRef(ref: string, schema: SchemaNode): SchemaNode {
  if (!ref.startsWith('#/')) throw new Error(`song-package schema: only local $ref supported (${ref})`);
  let node: unknown = schema;
  for (const piece of ref.slice(2).split('/')) {
    // The order matters: ~01 stands for the text ~1, and decoding ~0 first would turn it into a
    // slash.
    const key = piece.replaceAll('~1', '/').replaceAll('~0', '~');
    // A step into something that isn't an object gives undefined, and so do the steps after it, so
    // a broken path ends in the error below.
    node = isObject(node) ? ownMember(node, key) : undefined;
  }
  if (!isSchemaNode(node)) throw new Error(`song-package schema: ${ref} names nothing`);
  return node;
}

function isSchemaNode(node: unknown): node is SchemaNode {
  return typeof node === 'boolean' || isObject(node);
}
