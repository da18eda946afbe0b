import { CodedError } from '../phone/nativeModules.ts';

/** An open connection to a device. Everything that uses it fails as soon as it ends. */
export interface Line {
  isOpen(): boolean;
  /** Throws if the line has ended. */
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
