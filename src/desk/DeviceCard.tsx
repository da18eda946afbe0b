/*
 * Draws the card of one virtual device from what its methods return at each render: status,
 * actions and contents. The card's own state is only which actions are running and the message of
 * the last failure. A press goes through run, which blocks that one button until the action ends
 * and shows its error if it fails.
 */
import { useId, useState } from 'react';
import type { DeskAction, DeskDevice } from '../virtual/desk.ts';
import { DeviceContents } from './DeviceContents.tsx';

/** One device: what it is, its state, and what a person can do with it. */
export function DeviceCard({ device }: { device: DeskDevice }) {
  const [running, setRunning] = useState<string[]>([]);
  const [failure, setFailure] = useState('');
  const run = async (action: DeskAction, button: HTMLButtonElement) => {
    // The button can't close the menu itself: it is disabled by then.
    button.closest<HTMLElement>('[popover]')?.hidePopover();
    setFailure('');
    // Several actions can run at once, so each adds and removes just its own id, starting from the
    // latest list.
    setRunning((ids) => [...ids, action.id]);
    try {
      await action.run();
    } catch (error) {
      setFailure(error instanceof Error ? error.message : String(error));
    } finally {
      // Also after a failure, or the button would stay disabled and the action couldn't be tried
      // again.
      setRunning((ids) => ids.filter((id) => id !== action.id));
    }
  };

  const actions = device.actions();
  // The device counts as being at the app when it offers a way to end that, even if the action is
  // disabled at the moment.
  const isAtApp = actions.some(({ id }) => id === 'unplug' || id === 'leave');
  // The first entry of the status goes beside the name, the others into the list. An empty status
  // leaves out the place and gives an empty list.
  const [place, ...facts] = device.status();
  // Menus come in the order of their first action, and undefined stands for the buttons outside a
  // menu. Actions with the menus undefined, "A", undefined, "A" give [undefined, "A"].
  const menus = [...new Set(actions.map(({ menu }) => menu))];
  // Outside a menu, a disabled action has no button, unless it is running: then the button stays
  // in place until the action ends.
  const buttonsOf = (wanted: string | undefined) =>
    actions
      // In a menu, actions that aren't possible now are still shown.
      .filter(({ menu, disabled, id }) => menu === wanted && (menu || !disabled || running.includes(id)))
      .map((action) => (
        <button
          key={action.id}
          type="button"
          className={action.id === 'plug' ? 'main' : undefined}
          disabled={action.disabled || running.includes(action.id)}
          onClick={({ currentTarget }) => run(action, currentTarget)}
        >
          {action.label}
        </button>
      ));
  return (
    <article aria-label={device.name}>
      <div className="title">
        <h3>{device.name}</h3>
        {place && <span className={isAtApp ? 'place at-app' : 'place'}>{place}</span>}
      </div>
      <p>{device.about}</p>
      <ul>
        {facts.map((fact) => (
          <li key={fact}>{fact}</li>
        ))}
      </ul>
      {device.contents && <DeviceContents read={device.contents} />}
      <div className="actions">
        {menus.map((menu) =>
          menu === undefined ? (
            buttonsOf(menu)
          ) : (
            <Menu key={menu} name={menu}>
              {buttonsOf(menu)}
            </Menu>
          ),
        )}
      </div>
      {failure && <p role="alert">{failure}</p>}
    </article>
  );
}

/** A button that opens a menu of actions of one kind. */
function Menu({ name, children }: { name: string; children: React.ReactNode }) {
  // Cards can have menus of the same name, so the link from button to popover needs an id that is
  // unique in the page.
  const id = useId();
  return (
    <>
      <button type="button" popoverTarget={id}>
        {name} …
      </button>
      <div id={id} popover="auto" className="menu">
        {children}
      </div>
    </>
  );
}
