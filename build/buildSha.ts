import { execFileSync } from 'node:child_process';

/** The short commit id of the working tree, or "" outside a repository. */
export function buildSha(): string {
  try {
    return execFileSync('git', ['rev-parse', '--short', 'HEAD'], {
      encoding: 'utf8',
      stdio: ['ignore', 'pipe', 'ignore'],
    }).trim();
  } catch {
    return '';
  }
}
