#pragma once

#include <functional>
#include <string>

namespace CVT {
class TransformationSetC;
}

namespace FWK {

/**
 * Geoid and grid models are files; a record knows only the name of its file, not the device. The devices have
 * an index here: 0 card, 1 system memory, 2 internal memory.
 */
inline constexpr int MODEL_FILES_CARD = 0;
inline constexpr int MODEL_FILES_SYSTEM = 1;
inline constexpr int MODEL_FILES_INTERNAL = 2;

/** Folder with its separator; empty when the device is not there. */
std::string GetGeoidModelDirectory(int index);
std::string GetCscsModelDirectory(int index);

/** False when no device has the file. The system memory is looked at first, then the card. */
bool FindGeoidModelFile(const std::string& file, int& index, std::string& path);
bool FindCscsModelFile(const std::string& file, int& index, std::string& path);
bool GeoidModelFileExists(const std::string& file, int& index);
bool CscsModelFileExists(const std::string& file, int& index);

/** Is told which file is missing. */
using MissingFileT = std::function<void(bool isGeoid, const std::string& file)>;
/** Gives the converter the paths of the files, of which records know only the names. False when one is
 * missing. */
bool FindModelFiles(CVT::TransformationSetC& system, const MissingFileT& tell);

}  // namespace FWK
