import { CodedError } from '../phone/nativeModules.ts';

/** An open way to a device. Whatever runs over it fails at once when it ends. */
export interface Line {
  isOpen(): boolean;
  /** Throws once the line has ended. */
  check(): void;
  during<T>(work: Promise<T>): Promise<T>;
  end(reason: string): void;
}

export function openLine(): Line {
  let ended: Error | undefined;
  let fail: (error: Error) => void = () => {};
  const end = new Promise<never>((_, reject) => {
    fail = reject;
  });
  end.catch(() => {});
  return {
    isOpen: () => !ended,
    check() {
      if (ended) throw ended;
    },
    during: (work) => Promise.race([end, work]),
    end(reason) {
      ended ??= new CodedError('LINK_LOST', reason);
      fail(ended);
    },
  };
}
