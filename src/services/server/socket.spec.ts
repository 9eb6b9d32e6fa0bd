import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { LoggedUserMobileTO } from '../../records/records';
import { encodeUserIdentity, SocketService } from './socket';

const ana = { id: 1, name: 'Ana', email: 'ana@x.example' } as LoggedUserMobileTO;

class FakeWebSocket {
  static readonly OPEN = 1;
  static made: FakeWebSocket[] = [];
  readyState = 0;
  readonly sent: string[] = [];
  onopen?: () => void;
  onmessage?: (event: { data: string }) => void;
  onclose?: () => void;

  constructor(readonly url: string) {
    FakeWebSocket.made.push(this);
  }
  send(text: string) {
    this.sent.push(text);
  }
  open() {
    this.readyState = 1;
    this.onopen?.();
  }
  close() {
    if (this.readyState === 3) return;
    this.readyState = 3;
    this.onclose?.();
  }
}

const latest = () => FakeWebSocket.made[FakeWebSocket.made.length - 1];

describe('SocketService', () => {
  let socket: SocketService;
  const received: string[] = [];

  beforeEach(() => {
    vi.useFakeTimers();
    vi.stubGlobal('WebSocket', FakeWebSocket);
    FakeWebSocket.made = [];
    received.length = 0;
    socket = TestBed.inject(SocketService);
    socket.messages.subscribe((text) => received.push(text));
    socket.connect('ws://x/websocket/', ana, 1);
  });

  afterEach(() => {
    socket.desconnect();
    vi.unstubAllGlobals();
    vi.useRealTimers();
  });

  it('unsent texts are sent in their order when the websocket has connected again', () => {
    socket.send('a');
    latest().close();
    socket.send('b');
    vi.advanceTimersByTime(1_000);
    latest().open();
    latest().onmessage?.({ data: 'hello' });
    socket.send('c');
    expect(latest().sent).toEqual(['a', 'b', 'c']);
    latest().close();
    vi.advanceTimersByTime(1_000);
    latest().open();
    expect(latest().sent).toEqual([]);
  });

  it('the websocket waits longer before each attempt to reconnect', () => {
    const refused = vi.fn();
    socket.connectionRefused.subscribe(refused);
    for (const pause of [1_000, 2_000, 4_000]) {
      const { length } = FakeWebSocket.made;
      latest().open();
      latest().close();
      vi.advanceTimersByTime(pause - 1);
      expect(FakeWebSocket.made).toHaveLength(length);
      vi.advanceTimersByTime(1);
      expect(FakeWebSocket.made).toHaveLength(length + 1);
    }
    expect(refused).toHaveBeenCalledTimes(2);
    // A proxy may close a connection on which nothing is sent. This does not count as a refused connection.
    for (let i = 0; i < 3; i++) {
      latest().open();
      vi.advanceTimersByTime(60_000);
      latest().close();
      vi.advanceTimersByTime(1_000);
    }
    expect(refused).toHaveBeenCalledTimes(2);
    const still = latest();
    still.open();
    vi.advanceTimersByTime(10 * 60_000);
    expect(still.readyState).toBe(3);
    expect(latest()).not.toBe(still);
  });

  it('messages of the old connection are ignored after the websocket has reconnected', () => {
    const [first] = FakeWebSocket.made;
    first.open();
    socket.connect('ws://x/websocket/', ana, 1);
    expect(FakeWebSocket.made).toHaveLength(1);
    socket.desconnect();
    socket.connect('ws://x/websocket/', ana, 1);
    latest().open();
    first.onmessage?.({ data: 'late' });
    latest().onmessage?.({ data: 'new' });
    expect(received).toEqual(['new']);
  });
});

it.each([
  [
    { ...ana, photoS3: 'p.jpg' },
    '{"id":1,"name":"Ana","email":"ana@x.example","photoS3":"p.jpg","tenantId":1,"client":"mobile"}',
  ],
  [
    { id: 1, name: 'João', email: '', externalCode: '77' },
    '{"id":1,"name":"João","email":"77","tenantId":1,"client":"mobile"}',
  ],
  [
    { id: 1, name: 'Łucja 😀', cpf: '123' },
    '{"id":1,"name":"\\u0141ucja \\ud83d\\ude00","email":"123","tenantId":1,"client":"mobile"}',
  ],
])('the websocket address accepts user names with any characters: %o', (user, record) => {
  expect(atob(encodeUserIdentity(user, 1))).toBe(record);
});
