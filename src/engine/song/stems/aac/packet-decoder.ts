import type { AacFormat } from '../../../../shared/stem-audio/mp4/sample-entry';
import type { Planes } from '../../planes';

/** Decodes single packets of AAC. Each overlaps the one before it, so the first after a start comes out damaged. */
export interface PacketDecoder {
  /** False once it has closed itself on a failure, or was closed. */
  readonly isOpen: boolean;
  decode(packet: number, bytes: Uint8Array): void;
  /** Settles once every packet given has come out; the next one then starts anew. */
  flush(): Promise<void>;
  close(): void;
}

export interface PacketListener {
  decoded(packet: number, planes: Planes): void;
  failed(reason: unknown): void;
}

export type OpenPacketDecoder = (format: AacFormat, listener: PacketListener) => PacketDecoder;
