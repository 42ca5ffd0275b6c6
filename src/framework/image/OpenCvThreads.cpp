#include "framework/image/OpenCvThreads.h"

#include "framework/core/OpenCv.h"
#include "framework/core/Parallel.h"

#include <opencv2/core/parallel/parallel_backend.hpp>

namespace
{
class SharedThreads : public cv::parallel::ParallelForAPI
{
public:
    void parallel_for (int count, FN_parallel_for_body_cb_t body, void* data) override
    {
        // Many a count is that of a picture's rows.
        const int parts = std::min (count, 4 * numThreads);
        const auto getStart = [=] (int part) { return (int) ((long long) count * part / parts); };
        parallelFor (parts, [&] (int part) { body (getStart (part), getStart (part + 1), data); });
    }

    int getThreadNum() const override { return 0; }
    int getNumThreads() const override { return numThreads; }
    int setNumThreads (int) override { return numThreads; }
    const char* getName() const override { return "parallelFor"; }

private:
    const int numThreads = cv::getNumberOfCPUs();
};
} // namespace

void shareThreadsWithOpenCv() { cv::parallel::setParallelForBackend (std::make_shared<SharedThreads>(), false); }
