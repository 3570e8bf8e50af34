export const normalizePlanPath = (path: string): string =>
  path
    .trim()
    .replace(/[\\/]+/g, '/')
    .replace(/^\.\//, '');

const PLAN_FILE = /(^|\/)(\.?(vorn|vazureza)\/plans|\.?plans)\/[^/]+\.md$/i;

/** Whether the file lies where plans are kept. */
export const isPlanFilePath = (path: string): boolean => PLAN_FILE.test(normalizePlanPath(path));

/** One of the two may be given from further up. */
export function samePlanPath(one: string, other: string): boolean {
  const [first, second] = [normalizePlanPath(one), normalizePlanPath(other)];
  if (first === '' || second === '') return false;
  return first === second || first.endsWith(`/${second}`) || second.endsWith(`/${first}`);
}
