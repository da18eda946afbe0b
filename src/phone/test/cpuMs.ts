/**
 * The processor time that the work takes. Unlike the time on the clock, it doesn't grow when other work keeps the
 * processor busy.
 */
export function cpuMs(work: () => unknown): number {
  const before = process.cpuUsage();
  work();
  const { user, system } = process.cpuUsage(before);
  return (user + system) / 1000;
}
