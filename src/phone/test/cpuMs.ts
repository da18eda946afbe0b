/** What the work costs the processor: other than the time on the clock, it doesn't grow when others keep it busy. */
export function cpuMs(work: () => unknown): number {
  const before = process.cpuUsage();
  work();
  const { user, system } = process.cpuUsage(before);
  return (user + system) / 1000;
}
