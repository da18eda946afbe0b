/*
 * Runs the weather code against a simulated phone whose clock and HTTP answers the tests control.
 * Each test sets the answers, chooses a place or calls a request, moves the clock, and then checks
 * the state or the list of requests made. Advancing the clock by 0 lets pending promises settle
 * without reaching the next refresh.
 */
import { beforeEach, expect, test } from 'vitest';
import { wholeNumber } from '../base/figures.ts';
import { NO_NETWORK } from '../phone/http.ts';
import { serviceAddress } from '../phone/serviceAddresses.ts';
import { installTestPhone, type TestPhone } from '../phone/test/testPhone.ts';
import { getWeatherLocation, locateByIp, setManualLocation } from './weatherLocation.ts';
import { fetchPlaceName } from './weatherRequests.ts';
import { createWeather } from './weatherService.ts';
import { compassPoint, weatherEmoji, weatherLabel } from './weatherWords.ts';

/**
 * These are beginnings of addresses. Tests append the first query parameter to single out one
 * place, so the requests must keep the latitude first in their query.
 */
const FORECAST = `${serviceAddress('openMeteo')}/v1/forecast?`;
const PLACE = `${serviceAddress('nominatim')}/reverse?`;
const IP = `${serviceAddress('ipLocation')}/json/`;
const OTHER_IP = `${serviceAddress('ipLocationFallback')}/v1/ip/geo.json`;

let phone: TestPhone;
// The tests count requests from zero, so each needs a phone of its own.
beforeEach(() => {
  phone = installTestPhone();
  phone.http.answer(FORECAST, ({ url }) => ({
    json: weatherAt(Number(new URL(url).searchParams.get('latitude'))),
  }));
  phone.http.answer(PLACE, ({ url }) => ({
    json: { address: { county: `County ${new URL(url).searchParams.get('lat')}` } },
  }));
});

/** The temperature equals the latitude, so that each place can be recognised by its weather. */
const weatherAt = (latitude: number) => ({
  current: { temperature_2m: latitude, weather_code: 2, wind_speed_10m: 9.4, wind_direction_10m: 350 },
  daily: { time: ['2026-06-15'], temperature_2m_max: [21], temperature_2m_min: [12], weather_code: [61] },
});

// Choosing a place before `show` keeps the stored choice from being restored over it.
test('the card shows the weather of the place chosen last, and ignores slower answers for others', async () => {
  setManualLocation(10, 1);
  const weather = createWeather();
  const close = weather.show();
  await phone.clock.advance(0);
  expect(weather.get()).toMatchObject({ placeName: 'County 10', data: { currentTemperature: 10 } });
  // The name found by the refresh is also written back to the shared location.
  expect(getWeatherLocation().placeName).toBe('County 10');

  // Holds back the answer for latitude 20 until the test releases it, after the place has moved on
  // to 30.
  let answerLate = () => {};
  phone.http.answer(
    `${FORECAST}latitude=20`,
    () =>
      new Promise((resolve) => {
        answerLate = () => resolve({ json: weatherAt(20) });
      }),
  );
  setManualLocation(20, 1);
  await phone.clock.advance(0);
  setManualLocation(30, 1);
  await phone.clock.advance(0);
  answerLate();
  await phone.clock.advance(0);
  // The late answer would have given 20 here. It is dropped because its coordinates are no longer
  // the chosen ones.
  expect(weather.get()).toMatchObject({ loading: false, data: { currentTemperature: 30 } });

  phone.http.fail = Object.assign(new Error('No network'), { code: NO_NETWORK });
  // This is exactly one refresh interval, so each such step triggers one more request for the
  // weather.
  await phone.clock.advance(600_000);
  expect(weather.get()).toMatchObject({ data: null, trouble: expect.stringMatching(/^You're offline/) });
  phone.http.fail = new Error('This device may not use the server');
  await phone.clock.advance(600_000);
  expect(weather.get().trouble).toBe('This device may not use the server');
  phone.http.fail = false;
  // The text names neither a day nor an hour, so the message falls back to a minute.
  phone.http.answer(`${FORECAST}latitude=30`, { status: 429, text: 'Too Many Requests' });
  await phone.clock.advance(600_000);
  expect(weather.get().trouble).toBe('The weather service has had too many requests. Try again in a minute.');
  phone.http.answer(`${FORECAST}latitude=30`, { json: weatherAt(30) });
  await phone.clock.advance(600_000);
  expect(weather.get().data).not.toBeNull();
  // Several refreshes have run at latitude 30, but the name was stored after the first and read
  // from there since.
  expect(phone.http.requests.filter(({ url }) => url.startsWith(`${PLACE}lat=30`))).toHaveLength(1);
  close();
  const asked = phone.http.requests.length;
  // Two intervals pass without a request, which shows that closing stopped the timer.
  await phone.clock.advance(1_200_000);
  expect(phone.http.requests).toHaveLength(asked);
});

test('a place-name service that refuses requests is left alone for an hour', async () => {
  phone.http.answer(PLACE, { status: 429 });
  // The first call is refused and starts the pause. The other two return "" without sending
  // anything.
  for (let times = 0; times < 3; times++) expect(await fetchPlaceName(1, 2)).toBe('');
  expect(phone.http.requests).toHaveLength(1);
  phone.http.answer(PLACE, { json: { address: { town: 'Vannes' } } });
  // The pause ends at exactly one hour, because only an earlier time counts as resting.
  await phone.clock.advance(3_600_000);
  expect(await fetchPlaceName(1, 2)).toBe('Vannes');
});

// The name never arrives here. A refresh waits for both answers, so it is the 5000 ms limit on the
// name request that lets the weather through, with an empty name.
test('a slow place-name service doesn’t delay the weather', async () => {
  phone.http.answer(PLACE, () => new Promise(() => {}));
  setManualLocation(10, 1);
  const weather = createWeather();
  const close = weather.show();
  await phone.clock.advance(5000);
  expect(weather.get()).toMatchObject({ loading: false, placeName: '', data: { currentTemperature: 10 } });
  close();
});

test('the place follows the connection when one of the services knows it', async () => {
  setManualLocation(10, 1);
  // Null and empty text must not be read as 0, which `Number` would make of them. The second
  // service is asked instead, and its texts become numbers.
  phone.http.answer(IP, { json: { latitude: null, longitude: '' } });
  phone.http.answer(OTHER_IP, { json: { latitude: '47.5', longitude: '-3.1' } });
  await locateByIp();
  expect(getWeatherLocation()).toMatchObject({ lat: 47.5, lon: -3.1, manual: false });

  // An answer marked as an error is skipped even though it has coordinates. With no place found,
  // the old coordinates stay and only `manual` changes.
  phone.http.answer(OTHER_IP, { json: { error: true, latitude: 1, longitude: 1 } });
  setManualLocation(10, 1);
  await locateByIp();
  expect(getWeatherLocation()).toMatchObject({ lat: 10, manual: false });

  // The manual choice is made while the lookup is still running, so the lookup's result must not
  // undo it.
  const located = locateByIp();
  setManualLocation(11, 1);
  await located;
  expect(getWeatherLocation()).toMatchObject({ lat: 11, manual: true });
  // The body of a failed response is ignored, even if it names a city.
  phone.http.answer(PLACE, { status: 500, json: { address: { city: 'x' } } });
  expect(await fetchPlaceName(1, 2)).toBe('');
});

// 22.5 is halfway between N and NE and goes to NE. Negative degrees wrap around, so -10 counts as
// 350.
test.each([
  [350, 'N'],
  [22.5, 'NE'],
  [-10, 'N'],
  [200, 'S'],
  [null, null],
])('wind from %s comes from %s', (direction, point) => expect(compassPoint(direction)).toBe(point));

// Codes without a label still get an emoji: 59 is drawn as rain though its label is "Unknown", and
// 1234 gets the sun behind a cloud.
test('codes, days and degrees are written as people read them', () => {
  expect([0, 45, 59, 75, 99, 1234].map(weatherEmoji).join(' ')).toBe(
    ['☀', '🌫', '🌧', '❄', '⛈', '🌤'].map((sign) => `${sign}\ufe0f`).join(' '),
  );
  expect([weatherLabel(59), weatherLabel(85)]).toEqual(['Unknown', 'Snow showers']);
  // A value just below zero must not be written with a minus sign.
  expect(`${wholeNumber(-0.4)}`).toBe('0');
});
