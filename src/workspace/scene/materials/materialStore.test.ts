/*
 * Checks that shared materials stay shared and follow changes of zoom and colour. The tests work
 * on the module-wide stores and colour table themselves and announce changes over the event bus.
 * State therefore carries over from test to test: loaded textures and dash lengths stay, while the
 * changed colour is put back each time.
 */
import { OrthographicCamera } from 'three';
import { afterEach, expect, test, vi } from 'vitest';
import { eventBus } from '../../../common/eventBus.ts';
import { Colors } from '../colors.ts';
import { entityMaterialStore } from './entityMaterialStore.ts';
import { materialStore } from './materialStore.ts';

const normalSymbol = Colors.CONSTRAINT.NORMAL_SYMBOL;

afterEach(() => {
  Colors.CONSTRAINT.NORMAL_SYMBOL = normalSymbol;
  // The table must hold the old colour again before this event, because the sets read it while
  // they handle the event. Otherwise shared materials would keep the test's colour.
  eventBus.emit('updateColorSchema');
  vi.restoreAllMocks();
});

test('materials of one image share one texture', () => {
  const normal = materialStore.getMaterial('ConstraintMaterials', 'CoincidentNormal1');
  const over = materialStore.getMaterial('ConstraintMaterials', 'CoincidentOver1');
  expect(normal.map).toBeTruthy();
  expect(over.map).toBe(normal.map);
});

test('unknown sets and keys give nothing, an unknown render mode the shaded face', () => {
  expect(materialStore.getMaterial('ConstraintMaterials', 'EqualNormal3')).toBeUndefined();
  expect(materialStore.getMaterial('NoSuchSet', 'normal')).toBeUndefined();
  expect(materialStore.getMaterialByRenderMode(7 as never, 'normal')).toBe(
    materialStore.getMaterial('ShadedMaterialSet', 'normal'),
  );
});

test('a set without a name is refused', () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  materialStore.registerMaterialSet({});
  expect(error).toHaveBeenCalledWith('materialset missing name');
});

test('dashes and their dotted copies keep their length on the screen', () => {
  const dashed = materialStore.getMaterial('ReferenceMaterials', 'normal');
  const dotted = dashed.getDotLineMaterial();
  expect(dashed.getDotLineMaterial()).toBe(dotted);
  expect(dotted.dashScale).toBeCloseTo(0.9);
  expect(materialStore.getMaterial('DatumLineMaterials', 'outwork').getDotLineMaterial().scale).toBeCloseTo(
    0.3,
  );

  const camera = new OrthographicCamera();
  camera.zoom = 4;
  // At zoom 4 a dash is 2 / 4 = 0.5 and a gap twice that, 1. The dotted copy exists by now, so the
  // store resizes it along with its line.
  eventBus.emit('attenuateSize', camera);
  expect([dashed.dashSize, dashed.gapSize, dotted.dashSize, dotted.gapSize]).toEqual([0.5, 1, 0.5, 1]);
});

test('a new colour scheme reaches shared materials, and the copies that constraints keep on their plates', () => {
  const plate = materialStore.getMaterial('ConstraintMaterials', 'TangentNormal2');
  plate.highlightMaterial = plate.clone();
  Colors.CONSTRAINT.NORMAL_SYMBOL = 0x123456;
  eventBus.emit('updateColorSchema');
  expect(materialStore.getMaterial('ConstraintMaterials', 'TangentNormal1').color.getHex()).toBe(0x123456);
  expect(plate.highlightMaterial.color.getHex()).toBe(Colors.CONSTRAINT.HIGHLIGHT_BACK);
  // This line is made with a fixed black, so the general recolouring skips it; the callback of its
  // own set gives it the edge colour.
  expect(materialStore.getMaterial('Edge2Materials', 'extendedLine').color.getHex()).toBe(Colors.EDGE.NORMAL);
});

test('bodies of one appearance share a material, which every render mode can show', () => {
  const red = entityMaterialStore.tryGetMaterial(0xff0000, 1);
  // Both notations end in the key `ff00001`: hex digits, opacity and an empty texture name.
  expect(entityMaterialStore.tryGetMaterial('#ff0000', 1)).toBe(red);
  expect(red.colorWrite).toBe(true);

  const glass = entityMaterialStore.tryGetMaterial(0xff0000, 0.3);
  expect([glass.transparent, glass.depthWrite]).toEqual([true, false]);
  // The store starts out with the shaded material itself, filed under its colour and opacity, so
  // this request returns that one and not a clone.
  expect(entityMaterialStore.tryGetMaterial(Colors.ENTITY.DEFAULT, 1)).toBe(
    materialStore.getMaterialByRenderMode(0, 'normal'),
  );

  const thread = entityMaterialStore.tryGetMaterial(0xff0000, 1, 'thread');
  expect(thread.map?.name).toBe('thread');
  expect(entityMaterialStore.tryGetMaterial(0xff0000, 1, 'thread')).toBe(thread);
  expect(entityMaterialStore.tryGetMaterial(0xff0000, 1, 'no such surface')).toBe(red);
});
