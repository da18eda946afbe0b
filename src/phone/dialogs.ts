import { phone } from './phone.ts';

export interface AlertButton {
  text: string;
  style?: 'default' | 'cancel' | 'destructive';
  onPress?: () => void;
}

export interface AlertRequest {
  title: string;
  message?: string;
  /** None: a single "OK". */
  buttons?: readonly AlertButton[];
  /** False: a tap outside, Escape and Back don't close it. */
  dismissable?: boolean;
}

export interface Dialogs {
  alert(request: AlertRequest): void;
  toast(text: string, long?: boolean): void;
  /** Whoever closes or reloads the app is asked first, until the function that it answers is called. */
  askBeforeLeaving(): () => void;
}

export function showAlert(
  title: string,
  message?: string,
  buttons?: readonly AlertButton[],
  options?: { dismissable?: boolean },
): void {
  phone().dialogs.alert({ title, message, buttons, ...options });
}

export function showToast(text: string, long = false): void {
  phone().dialogs.toast(text, long);
}

/** For work that must not be cut short: whoever leaves the app meanwhile is asked first. */
export async function heldOpen<T>(work: () => Promise<T>): Promise<T> {
  const letGo = phone().dialogs.askBeforeLeaving();
  try {
    return await work();
  } finally {
    letGo();
  }
}
